#include "tools/makedata/heads/HeadGear.h"

#include "common/code/core/BFXMLDocument.h"
#include "tools/makedata/Hills.h"
#include "tools/makedata/Names.h"
#include "tools/makedata/heads/HeadSurface.h"

#include <algorithm>
#include <cmath>

constinit const Form<GearShell> GearShell::kForm = {
    .fields{
        {"cloth", Into<&GearShell::mCloth>},
        {"sides", Into<&GearShell::mSides>},
        {"rows", Into<&GearShell::mRows>},
        {"front", Into<&GearShell::mFront>},
        {"temple", Into<&GearShell::mTemple>},
        {"ear", Into<&GearShell::mEar>},
        {"nape", Into<&GearShell::mNape>},
        {"rim", Into<&GearShell::mRim>},
        {"rough", Into<&GearShell::mRough>},
        {"seams", Into<&GearShell::mSeams>},
    },
    .elements{{"Clay", Into<&GearShell::mClay, Each<std::uint32_t>>}},
    .unknown = kUnknownNames,
};

namespace {

struct ShellPoint {
    BFVector3 place, normal;
};

BFVector3 GetColour(const SkinCloth& cloth, const ShellPoint& point, float fromSeam, float down)
{
    constexpr float kSeam = 0.0018f, kHem = 0.88f, kStitch = 0.014f;
    const BFVector3& place = point.place;
    BFVector3 colour = cloth.mColour;
    if (cloth.mSpots.x >= 0) {
        colour += GetStep(-0.03f, 0.05f, GetGrain(16 * place)) * (cloth.mSpots - colour);
    }
    const float sewn = std::max(GetStep(kSeam, 0, fromSeam), GetStep(kStitch, 0, std::abs(down - kHem)));
    const float light = (0.76f + 0.16f * point.normal.z) * std::lerp(1.0f, 0.75f, GetStep(0.7f, 1, down));
    return (1 + 0.05f * GetGrain(900 * place) + 0.08f * GetGrain(50 * place)) * (1 - 0.35f * sewn) * light *
           colour;
}

// Finds points of a shell with rays towards the middle of the head.
class ShellMaker {
public:
    explicit ShellMaker(const GearShell& shell) : mShell(shell)
    {
        for (const ClayPiece& piece : shell.mClay.Items()) {
            mClay.Add() = piece;
        }
    }

    ShellPoint FindPoint(float rise, float round) const
    {
        constexpr float kOut = 0.25f;
        const BFVector3 way = {std::cos(rise) * std::cos(round), std::cos(rise) * std::sin(round),
                               std::sin(rise)};
        const BFVector3 place = mClay.FindSurface(kMiddle + kOut * way, kMiddle);
        const BFVector3 normal = mClay.GetNormal(place);
        const float stray = mShell.mRough > 0 ? mShell.mRough * GetGrain(45 * place) : 0;
        return {place + stray * normal, normal};
    }

    BFVector3 FindPointAbove(const BFVector3& place) const
    {
        const BFVector3 way = place - kMiddle;
        return FindPoint(std::atan2(way.z, std::hypot(way.x, way.y)), std::atan2(way.y, way.x)).place;
    }

    float FindBorder(float round) const // rise of the ray that meets the border
    {
        constexpr int kTries = 8;
        const float height = mShell.GetBorder(std::cos(round), std::sin(round));
        float rise = 0;
        for (int i = 0; i < kTries; ++i) {
            const BFVector3 place = FindPoint(rise, round).place;
            rise = std::atan2(height - kMiddle.z, std::hypot(place.x, place.y));
        }
        return rise;
    }

private:
    static constexpr BFVector3 kMiddle = {0, 0, 0.1f};

    const GearShell& mShell;
    Clay mClay;
};

} // namespace

float GearShell::GetBorder(float x, float y) const
{
    return ::GetBorder({mFront, mTemple, mEar, mNape}, x, y);
}

void GearShell::Cover(std::vector<BFVector3>& places) const
{
    const ShellMaker maker(*this);
    for (BFVector3& place : places) {
        if (place.z > GetBorder(place.x, place.y)) {
            place = maker.FindPointAbove(place);
        }
    }
}

void GearShell::AddTo(SkinMesh& mesh) const
{
    constexpr float kLining = 0.035f; // behind the rim, the shell turns inwards this far
    const ShellMaker maker(*this);
    const int first = int(mesh.corners.size()), last = mRows + 2;
    for (int row = 0; row <= last; ++row) {
        for (int side = 0; side < mSides; ++side) {
            const float round = 2 * kBFPi * float(side) / float(mSides),
                        down = float(std::min(row, mRows)) / float(mRows);
            auto [place, normal] =
                maker.FindPoint(std::lerp(kBFPi / 2, maker.FindBorder(round), down), round);
            if (row > mRows) {
                const float in = row == last ? kLining : mRim;
                place -= BFVector3(in * std::cos(round), in * std::sin(round), mRim - in);
                normal = {0, 0, -1};
            }
            mesh.corners.push_back({.position = GetRestPose()[kHead].translation + place,
                                    .normal = normal,
                                    .bones = {kHead, kHead},
                                    .share = 1});
        }
    }
    for (int row = 0; row < last; ++row) {
        for (int side = 0; side < mSides; ++side) {
            if (row > 0) { // the first row is a single point
                AddFace(mesh, first, row, side, {{{0, 0}, {1, 0}, {0, 1}}});
            }
            AddFace(mesh, first, row, side, {{{0, 1}, {1, 0}, {1, 1}}});
        }
    }
}

void GearShell::AddFace(SkinMesh& mesh, int first, int row, int side, const Steps& steps) const
{
    const float start = std::fmod(float(side) / float(mSides) + 0.5f, 1.0f);
    SkinFace& face = mesh.faces.emplace_back();
    face.cloth = mCloth;
    for (std::size_t i = 0; const auto& [down, across] : steps) {
        face.corners[i] = first + (row + down) * mSides + (side + across) % mSides;
        face.picture[i++] = {std::lerp(mPicture.minX, mPicture.maxX, start + float(across) / float(mSides)),
                             std::lerp(mPicture.minY, mPicture.maxY, float(row + down) / float(mRows + 2))};
    }
}

void GearShell::Paint(PaintedPicture& picture, const SkinCloth& cloth) const
{
    const ShellMaker maker(*this);
    const auto wide = float(picture.width), high = float(picture.height);
    const float top = mPicture.minY * high, bottom = mPicture.maxY * high;
    for (int x = int(mPicture.minX * wide); x < int(mPicture.maxX * wide); ++x) {
        const float across = (float(x) + 0.5f) / wide, round = 2 * kBFPi * (across - 0.5f);
        const float border = maker.FindBorder(round);
        const float piece = mSeams > 0 ? std::abs(std::remainder(across * float(mSeams), 1.0f)) : 1;
        for (int y = int(top); y < int(bottom); ++y) {
            const float down = (float(y) + 0.5f - top) / (bottom - top);
            const ShellPoint point = maker.FindPoint(std::lerp(kBFPi / 2, border, down), round);
            const float aside = piece * 2 * kBFPi * std::hypot(point.place.x, point.place.y);
            picture.pixels[std::size_t(y) * picture.width + std::size_t(x)] =
                MakePixel(GetColour(cloth, point, aside / float(std::max(mSeams, 1)), down));
        }
    }
}

void GearGroup::Read(const BFXMLTag& tag)
{
    for (const BFXMLTag& child : tag.Children()) {
        if (child.GetName() == "Shell") {
            shells.emplace_back().ParseXML(child);
        } else if (child.GetName() == "Tube") {
            tubes.emplace_back().ParseXML(child);
        } else {
            EndForUnknown("element", child.GetName().View());
        }
    }
}

void GearGroup::Add(const GearGroup& other)
{
    tubes.insert(tubes.end(), other.tubes.begin(), other.tubes.end());
    shells.insert(shells.end(), other.shells.begin(), other.shells.end());
}

SkinMesh GearGroup::Build() const
{
    SkinMesh mesh = BuildTubes(tubes, 0);
    for (const GearShell& shell : shells) {
        shell.AddTo(mesh);
    }
    return mesh;
}
