#include "tools/makedata/heads/PersonHead.h"

#include "common/code/core/BFXMLTag.h"
#include "tools/makedata/Hills.h"
#include "tools/makedata/Parts.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr int kColumns = HeadGrid::kColumns;

// The jaw follows the head bone, the throat the neck bone.
void FollowBones(SkinCorner& corner, const BFVector3& place)
{
    constexpr float kHeadEnd = -0.025f, kNeckStart = -0.08f, kNeckEnd = -0.15f, kForward = 0.6f;
    const float height = place.z + kForward * std::max(place.x, 0.0f);
    if (height > kNeckStart) {
        corner.bones = {kHead, kNeck};
        corner.share = GetStep(kNeckStart, kHeadEnd, height);
    } else {
        corner.bones = {kNeck, kChest};
        corner.share = GetStep(kNeckEnd, kNeckStart, height);
    }
}

SkinCorner MakeCorner(const BFVector3& place, const BFVector3& normal, float side)
{
    SkinCorner corner = {.position = {place.x, side * place.y, place.z},
                         .normal = {normal.x, side * normal.y, normal.z}};
    FollowBones(corner, place);
    corner.position += GetRestPose()[kHead].translation;
    return corner;
}

// How much a corner at this place matters for the look of the head.
float GetWeight(const BFVector3& place)
{
    constexpr float kBehind = 0.25f, kSide = 1.2f, kFront = 7, kEar = 8, kEarStart = 0.0775f;
    if (place.y > kEarStart) {
        return kEar;
    }
    const float front = GetStep(0.05f, 0.095f, place.x) * GetStep(0.13f, 0.1f, place.z);
    return std::lerp(std::lerp(kBehind, kSide, GetStep(-0.01f, 0.04f, place.x)), kFront, front);
}

} // namespace

PersonHead::PersonHead(const HeadModel& model, const BFXMLTag& tag, const GearGroups& groups)
    : mModel(model), mGrid(model.GetGrid()), mLook{0, model.GetFace(), {}}, mPushes(ReadPushes(tag))
{
    mLook.ParseXML(tag);
    ReadGear(tag, groups);
    if (const BFString shape = GetText(tag, "shape"); !shape.IsEmpty()) {
        const HeadPushes& pushes = mModel.GetMorph(shape).pushes;
        mPushes.insert(mPushes.end(), pushes.begin(), pushes.end());
    }
    mNear.places = FindPlaces(mLook.face);
    mNear.normals = FindNormals(FillSlits(mNear.places));
    mFar.places = FillSlits(FindPlaces(mLook.face));
    for (const GearShell& shell : mGear.shells) {
        shell.Cover(mFar.places);
    }
    mFar.normals = FindNormals(mFar.places);
}

CharacterSource PersonHead::Make(int level) const
{
    constexpr std::size_t kMostNear = 1400, kMostFar = 300; // triangles
    const std::size_t most = level == 0 ? kMostNear : kMostFar;
    SkinMesh skin, rest = BuildGear(level);
    if (level == 0) { // other levels have them painted on the skin
        AddEye(rest, 1);
        AddEye(rest, -1);
        AddTeeth(rest);
    }
    const std::size_t own = std::max(most - std::min(most, rest.faces.size()), most / 2);
    const std::vector<Source> sources =
        AddSkin(skin, level == 0 ? mNear : mFar, level > 1 ? PickHalf(level) : ThinHalf(own / 2, level));
    CharacterSource character = {.rootBone = kBodyJoints[kPelvis].name, .scale = kStature};
    character.AddTubes(skin);
    character.AddTubes(rest);
    for (const HeadMorph& morph : mModel.GetMorphs()) {
        CharacterMorph& made = character.morphs.emplace_back();
        made.name = morph.name;
        for (const auto& [corner, side] : sources) {
            made.ways.push_back(mModel.GetWay(morph, std::size_t(corner), side));
        }
    }
    return character;
}

std::vector<BFVector3> PersonHead::FindPlaces(const Face& face) const
{
    std::vector<BFVector3> places;
    for (const HeadCorner& corner : mGrid.GetCorners()) {
        BFVector3 place = corner.position + Push(mPushes, corner);
        for (const FaceCover& cover : face.mCovers.Items()) {
            place += cover.mThick * face.GetCover(cover, corner.position, false) * corner.normal;
        }
        place.y = corner.position.y == 0 ? 0 : place.y; // the other half starts there
        places.push_back(place);
    }
    return places;
}

// Levels out the depth of the slits, as if nothing lay behind lids and lips.
std::vector<BFVector3> PersonHead::FillSlits(std::vector<BFVector3> places) const
{
    constexpr std::size_t kRow = kColumns + 1;
    for (std::size_t i = 0; i < places.size(); ++i) {
        if (HeadGrid::IsDepth(mGrid.GetCorners()[i])) {
            places[i] = (places[i - kRow] + places[i + kRow]) / 2;
        }
    }
    return places;
}

std::vector<BFVector3> PersonHead::FindNormals(const std::vector<BFVector3>& places) const
{
    constexpr int kSoft = 3;
    return HeadGrid::Soften(HeadGrid::FindNormals(places, mGrid.GetFaces()), kSoft);
}

// The nearest model keeps the edges of lids and lips; others keep a few corners, so that the texture fits.
bool PersonHead::IsKept(int corner, int level) const
{
    constexpr int kNear = 4, kFar = 15; // one column in this many is kept
    const HeadCorner& source = mGrid.GetCorners()[std::size_t(corner)];
    const int column = corner % (kColumns + 1);
    return source.isSlitEnd || (level == 0 ? source.crease > 0 && column % kNear == 0
                                           : HeadGrid::IsDepth(source) && column % kFar == 0);
}

bool PersonHead::IsBelowShell(const BFVector3& place) const
{
    constexpr float kMargin = 0.01f;
    return std::ranges::any_of(mGear.shells, [&](const GearShell& shell) {
        return place.z > kMargin + shell.GetBorder(place.x, place.y);
    });
}

TriangleList PersonHead::ThinHalf(std::size_t most, int level) const
{
    constexpr std::uint8_t kMiddle = 100, kEnd = 101; // crease numbers; low ones belong to slits
    constexpr float kHidden = 0.01f;
    constexpr int kDome = 16, kParting = 3; // rows; some of the middle stays, or the dome would sink in
    std::vector<ThinnedCorner> corners;
    for (int i = 0; i < int(mGrid.GetCorners().size()); ++i) {
        const HeadCorner& source = mGrid.GetCorners()[std::size_t(i)];
        const int row = i / (kColumns + 1), column = i % (kColumns + 1);
        const bool isMiddle = column == 0 || column == kColumns || i == 0;
        const bool isEnd = row == mGrid.GetRows() - 1;
        const bool isHidden = level == 0 && IsBelowShell(source.position);
        const bool isParting = level == 0 && isMiddle && !isHidden && row < kDome && row % kParting == 0;
        corners.push_back({.position = (level == 0 ? mNear : mFar).places[std::size_t(i)],
                           .crease = IsKept(i, level) || isParting || (isMiddle && isEnd)
                                         ? ThinnedCorner::kStays
                                     : isMiddle   ? kMiddle
                                     : isEnd      ? kEnd
                                     : level == 0 ? source.crease
                                                  : std::uint8_t(0),
                           .weight = GetWeight(source.position) * (isHidden ? kHidden : 1)});
    }
    return ThinOut(corners, mGrid.GetFaces(), most);
}

// Crown, forehead, brow, chin and neck are enough for distant heads.
TriangleList PersonHead::PickHalf(int level) const
{
    const std::array rows = {0, 8, 21, 88, mGrid.GetRows() - 1};
    const std::vector<int> columns =
        level == 2 ? std::vector{0, 44, 74, kColumns} : std::vector{0, 66, kColumns};
    const auto get = [&](std::size_t row, std::size_t column) {
        return row == 0 ? 0 : rows[row] * (kColumns + 1) + columns[column];
    };
    TriangleList faces;
    for (std::size_t r = 0; r + 1 < rows.size(); ++r) {
        for (std::size_t c = 0; c + 1 < columns.size(); ++c) {
            if (r > 0) {
                faces.push_back({get(r, c), get(r + 1, c), get(r, c + 1)});
            }
            faces.push_back({get(r, c + 1), get(r + 1, c), get(r + 1, c + 1)});
        }
    }
    return faces;
}

std::vector<PersonHead::Source> PersonHead::AddSkin(SkinMesh& mesh, const Shape& shape,
                                                    const TriangleList& half) const
{
    std::vector<Source> sources;
    std::vector<int> numbers(shape.places.size(), -1);
    for (const float side : {1.0f, -1.0f}) {
        for (std::size_t i = 0; i < numbers.size(); ++i) { // both sides share the middle of the face
            numbers[i] = i % (kColumns + 1) == 0 ? numbers[i] : -1;
        }
        for (const std::array<int, 3>& triangle : half) {
            SkinFace& face = mesh.faces.emplace_back();
            for (std::size_t i = 0; i < 3; ++i) {
                const std::size_t corner = side > 0 ? i : 2 - i;
                const auto source = std::size_t(triangle[corner]);
                if (numbers[source] < 0) {
                    numbers[source] = int(mesh.corners.size());
                    mesh.corners.push_back(MakeCorner(shape.places[source], shape.normals[source], side));
                    sources.push_back({int(source), side});
                }
                face.corners[i] = numbers[source];
                face.picture[i] = GetPicture(triangle, corner, side);
            }
        }
    }
    return sources;
}

BFVector2 PersonHead::GetPicture(const std::array<int, 3>& triangle, std::size_t corner, float side) const
{
    const auto get = [&](std::size_t number) {
        return mGrid.GetCorners()[std::size_t(triangle[number % 3])].picture;
    };
    BFVector2 picture = get(corner);
    if (triangle[corner] == 0) { // at the crown all columns meet
        picture.x = (get(corner + 1).x + get(corner + 2).x) / 2;
    }
    return {0.5f + 0.5f * side * picture.x, kSkinEnd * picture.y};
}
