// Eyes, teeth and headgear of a PersonHead.
#include "tools/makedata/heads/PersonHead.h"

#include "common/code/core/BFText.h"
#include "common/code/core/BFXMLTag.h"
#include "tools/makedata/Names.h"
#include "tools/makedata/Parts.h"
#include "tools/makedata/heads/HeadSurface.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float kEyeRadius = 0.0125f;
// Where the texture shows an eye from the front: left, top and width.
constexpr float kEyeLeft = 0.01f, kEyeTop = kSkinEnd + 0.01f, kEyeWide = 0.18f;
// Shells use the part of the texture for the hidden scalp, other gear the space beside the eye.
constexpr float kShellEnd = 0.16f, kGearLeft = 0.2f;

void PaintEye(PaintedPicture& picture, const Face& face)
{
    const auto size = float(picture.width);
    for (int y = int(kEyeTop * size); y < int(size); ++y) {
        for (int x = 0; x < int(kGearLeft * size); ++x) {
            const auto get = [&](int pixel, float start) {
                return kEyeRadius * (2 * ((float(pixel) + 0.5f) / size - start) / kEyeWide - 1);
            };
            picture.pixels[std::size_t(y * int(size) + x)] =
                MakePixel(GetEyeColour(face, get(x, kEyeLeft), -get(y, kEyeTop)));
        }
    }
}

} // namespace

void HeadLook::ParseXML(const BFXMLTag& tag)
{
    size = std::uint32_t(ParseInt(GetText(tag, "size", "512")));
    face.ParseXML(tag);
    CheckElements<Face>(tag, {"Cloth", "Push", "Look", "Faces"});
    for (const BFXMLTag& child : tag.Children()) {
        if (child.GetName() == "Cloth") { // replaces the person's cloth of the same name
            SkinCloth cloth;
            cloth.ParseXML(child);
            std::erase_if(cloths, [&](const SkinCloth& old) { return old.mName == cloth.mName; });
            cloths.push_back(cloth);
        }
    }
}

const SkinCloth& HeadLook::GetCloth(const BFString& name) const
{
    const auto cloth = std::ranges::find(cloths, name, &SkinCloth::mName);
    if (cloth == cloths.end()) {
        EndForUnknown("cloth", name.View());
    }
    return *cloth;
}

void PersonHead::ReadGear(const BFXMLTag& tag, const GearGroups& groups)
{
    for (const BFString& name : Split(GetText(tag, "wears"), ';')) {
        mGear.Add(Find("group", groups, name));
    }
    for (GearShell& shell : mGear.shells) {
        shell.mPicture = {0, 1, 0, kShellEnd};
    }
    PlacePictures(mGear.tubes);
    for (Tube& tube : mGear.tubes) {
        BFRect& part = tube.mPicture;
        part = {std::lerp(kGearLeft, 1.0f, part.minX), std::lerp(kGearLeft, 1.0f, part.maxX),
                std::lerp(kSkinEnd, 1.0f, part.minY), std::lerp(kSkinEnd, 1.0f, part.maxY)};
    }
}

// Paints the scalp in the colours of the shells over it: distant models have no shells.
Face PersonHead::CoverScalp(const HeadLook& look) const
{
    constexpr float kRaise = 0.004f, kSoft = 0.0015f; // keeps the rim's colour off the skin
    Face face = look.face;
    for (const GearShell& shell : mGear.shells) {
        FaceCover cover;
        cover.mKind = FaceCover::Kind::Cloth;
        cover.mColour = look.GetCloth(shell.mCloth).mColour;
        cover.mFront = shell.mFront + kRaise;
        cover.mTemple = shell.mTemple + kRaise;
        cover.mEar = shell.mEar + kRaise;
        cover.mNape = shell.mNape + kRaise;
        cover.mSoft = kSoft;
        face.mCovers.Append(cover);
    }
    return face;
}

// Distant models have no shells and no small tubes, the furthest no tubes at all.
SkinMesh PersonHead::BuildGear(int level) const
{
    if (level == 0) {
        return mGear.Build();
    }
    std::vector<Tube> tubes = mGear.tubes;
    std::erase_if(tubes, [level](const Tube& tube) { return tube.mIsSmall || level > 1; });
    return BuildTubes(tubes, level);
}

// The part of an eyeball that can be visible between the lids.
void PersonHead::AddEye(SkinMesh& mesh, float side) const
{
    constexpr int kSides = 10, kRings = 3;
    constexpr float kSeen = 1.3f; // visible part, in radians from the front
    HeadCorner middle = {.position = mModel.GetEye()};
    middle.position += Push(mPushes, middle);
    middle.position.y *= side;
    const int first = int(mesh.corners.size());
    for (int i = 0; i <= kRings * kSides; ++i) { // the first corner is the centre of the rings
        const float out = kSeen * float((i + kSides - 1) / kSides) / kRings,
                    round = 2 * kBFPi * float(i) / kSides;
        const BFVector3 way = {std::cos(out), std::sin(out) * std::cos(round),
                               std::sin(out) * std::sin(round)};
        mesh.corners.push_back(
            {.position = GetRestPose()[kHead].translation + middle.position + kEyeRadius * way,
             .normal = way,
             .bones = {kHead, kHead},
             .share = 1});
    }
    const auto add = [&](int a, int b, int c) {
        SkinFace& face = mesh.faces.emplace_back();
        for (std::size_t i = 0; const int corner : {a, b, c}) {
            const BFVector3& way = mesh.corners[std::size_t(first + corner)].normal;
            face.corners[i] = first + corner;
            face.picture[i++] = {kEyeLeft + kEyeWide * (1 + way.y) / 2, kEyeTop + kEyeWide * (1 - way.z) / 2};
        }
    };
    for (int i = 0; i < kSides; ++i) {
        const int next = (i + 1) % kSides;
        add(0, 1 + i, 1 + next);
        for (int inner = 1; inner + kSides <= kRings * kSides; inner += kSides) {
            add(inner + i, inner + kSides + i, inner + kSides + next);
            add(inner + i, inner + kSides + next, inner + next);
        }
    }
}

// The upper teeth, hidden behind the lower lip until it moves down.
void PersonHead::AddTeeth(SkinMesh& mesh) const
{
    constexpr int kParts = 4;
    constexpr float kWide = 0.032f, kHigh = 0.0045f, kBehind = 0.0115f, kCurve = 0.006f, kHidden = 0.0008f;
    HeadCorner mouth = {.position = mGrid.GetSlits().back().mAt};
    mouth.position += Push(mPushes, mouth) - BFVector3(kBehind, 0, 0);
    const int first = int(mesh.corners.size());
    for (int i = 0; i <= kParts; ++i) {
        const float aside = 2 * float(i) / kParts - 1;
        for (const float down : {kHidden, kHidden + kHigh}) {
            mesh.corners.push_back({.position = GetRestPose()[kHead].translation + mouth.position +
                                                BFVector3(-kCurve * aside * aside, kWide / 2 * aside, -down),
                                    .normal = {0, 0, -1}, // facing down keeps it in the shade
                                    .bones = {kHead, kHead},
                                    .share = 1});
        }
    }
    constexpr BFVector2 kWhite = {kEyeLeft + kEyeWide / 2, kEyeTop + 0.96f * kEyeWide}; // below the iris
    for (int i = 0; i < kParts; ++i) {
        const int left = first + 2 * i, right = left + 2;
        mesh.faces.push_back({{left, left + 1, right}, {kWhite, kWhite, kWhite}, {}});
        mesh.faces.push_back({{right, left + 1, right + 1}, {kWhite, kWhite, kWhite}, {}});
    }
}

PaintedPicture PersonHead::Paint(const HeadLook& look) const
{
    PaintedPicture picture = {look.size, look.size, std::vector<BFPixel>(look.size * look.size)};
    PaintFace(picture, mGrid, mModel.GetLight(), CoverScalp(look));
    PaintEye(picture, look.face);
    PaintGear(picture, look);
    return picture;
}

void PersonHead::PaintGear(PaintedPicture& picture, const HeadLook& look) const
{
    for (const GearShell& shell : mGear.shells) {
        shell.Paint(picture, look.GetCloth(shell.mCloth));
    }
    if (mGear.tubes.empty()) {
        return;
    }
    SkinSource source;
    source.mSize = picture.width;
    for (const SkinCloth& cloth : look.cloths) {
        source.mCloths.Append(cloth);
    }
    const PaintedPicture tubes = PaintSkin(BuildTubes(mGear.tubes, 0), source);
    const auto size = float(picture.width);
    for (auto y = std::size_t(kSkinEnd * size); y < picture.height; ++y) {
        for (auto x = std::size_t(kGearLeft * size); x < picture.width; ++x) {
            picture.pixels[y * picture.width + x] = tubes.pixels[y * picture.width + x];
        }
    }
}
