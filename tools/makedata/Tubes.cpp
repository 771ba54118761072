#include "tools/makedata/Tubes.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <utility>

constinit const Form<TubeRing> TubeRing::kForm = {
    .fields{
        {"bone", Into<&TubeRing::mBone>},
        {"at", Into<&TubeRing::mAt>},
        {"deep", Into<&TubeRing::mDeep>},
        {"wide", Into<&TubeRing::mWide>},
    },
};

constinit const Form<Tube> Tube::kForm = {
    .fields{
        {"cloth", Into<&Tube::mCloth>},
        {"sides", Into<&Tube::mSides>},
        {"square", Into<&Tube::mSquare>},
        {"open", Into<&Tube::mIsOpen>},
        {"pair", Into<&Tube::mIsPaired>},
        {"small", Into<&Tube::mIsSmall>},
        {"paint", Into<&Tube::mPaint>},
    },
    .elements{{"Ring", Into<&Tube::mRings, Each<std::uint32_t>>}},
};

namespace {

struct PlacedRing {
    int bone;
    BFVector3 middle;
    float deep, wide;
    float along; // how far from the first one
};

std::vector<PlacedRing> PlaceRings(const Tube& tube, int level, bool isRight)
{
    const std::uint32_t step = level < 2 ? 1 : 2, last = tube.mRings.GetSize() - 1;
    std::vector<PlacedRing> rings;
    float along = 0;
    BFVector3 before;
    for (std::uint32_t i = 0; i <= last; ++i) {
        const TubeRing& ring = tube.mRings[i];
        std::string name = ring.mBone.GetText();
        BFVector3 at = ring.mAt;
        if (isRight) {
            at.y = -at.y;
            name[0] = name.starts_with("l_") ? 'r' : name[0];
        }
        const int bone = std::max(FindBodyBone(name), 0);
        const BonePlace& place = GetRestPose()[bone];
        const BFVector3 middle = place.translation + place.rotation.Rotate(at);
        along += i > 0 ? BFVector3::Distance(before, middle) : 0;
        before = middle;
        if (i % step == 0 || i == last) {
            rings.push_back({bone, middle, ring.mDeep, ring.mWide, along});
        }
    }
    return rings;
}

bool IsOfArm(int bone)
{
    return (bone >= kLeftUpperarm && bone <= kLeftHand) || bone >= kRightUpperarm;
}

// Which way the front of the body is, across the tube.
BFVector3 FindFront(int bone, const BFVector3& way)
{
    const BFVector3 front = IsOfArm(bone)            ? GetRestPose()[bone].rotation.Rotate({0, 0, 1})
                            : std::abs(way.x) > 0.8f ? BFVector3(0, 0, 1)
                                                     : BFVector3(1, 0, 0);
    return (front - front.Dot(way) * way).GetNormalized();
}

void FollowJoints(SkinCorner& corner, int bone, const BFVector3& middle)
{
    constexpr float kReach = 0.07f; // of a joint
    corner.bones = {bone, bone};
    corner.share = 1;
    const auto follow = [&](int other, int joint) {
        const float distance = BFVector3::Distance(middle, GetRestPose()[joint].translation);
        const float share = 0.5f + 0.5f * distance / kReach;
        if (share < corner.share) {
            corner.share = share;
            corner.bones[1] = other;
        }
    };
    if (bone == kHead) {
        return; // it does not bend
    }
    if (kBodyJoints[bone].parent >= 0) {
        follow(kBodyJoints[bone].parent, bone);
    }
    for (int child = 0; child < kBodyBoneCount; ++child) {
        if (kBodyJoints[child].parent == bone && child != kHead && bone != kChest) {
            follow(child, child);
        }
    }
}

void AddTube(SkinMesh& mesh, const Tube& tube, int level, bool isRight)
{
    constexpr std::array<float, kDetailLevels> kWiden = {1, 1.03f, 1.1f, 1.2f}; // fewer sides look thinner
    const std::vector<PlacedRing> rings = PlaceRings(tube, level, isRight);
    const int sides = level == 0   ? tube.mSides
                      : level == 1 ? std::max(4, tube.mSides * 5 / 8)
                                   : (level == 2 ? 4 : 3);
    const int first = int(mesh.corners.size());
    const std::size_t last = rings.size() - 1;
    for (std::size_t i = 0; i <= last; ++i) {
        const PlacedRing& ring = rings[i];
        const BFVector3 way =
            (rings[std::min(i + 1, last)].middle - rings[i > 0 ? i - 1 : 0].middle).GetNormalized();
        const BFVector3 front = FindFront(ring.bone, way), side = way.Cross(front);
        SkinCorner corner;
        corner.paint = tube.mPaint;
        FollowJoints(corner, ring.bone, ring.middle);
        for (int s = 0; s < sides; ++s) {
            const float angle = 2 * kBFPi * (float(s) + (sides == 4 ? 0.5f : 0)) / float(sides);
            const float x = std::cos(angle), y = std::sin(angle);
            const float box = 1 / std::max(std::abs(x), std::abs(y));
            const float reach = kWiden[std::size_t(level)] * (1 + tube.mSquare * (box - 1)) / 2;
            corner.position = ring.middle + reach * (x * ring.deep * front + y * ring.wide * side);
            corner.normal = (x / ring.deep * front + y / ring.wide * side).GetNormalized();
            mesh.corners.push_back(corner);
        }
    }
    struct Place {
        std::size_t ring;
        int side;
        float across; // the picture: 0.5 in front
    };
    const auto add = [&](const Place& a, const Place& b, const Place& c) {
        SkinFace& face = mesh.faces.emplace_back();
        face.cloth = tube.mCloth;
        for (std::size_t i = 0; const Place& place : {a, b, c}) {
            const BFRect& part = tube.mPicture;
            const float down = rings[place.ring].along / std::max(rings[last].along, 1e-6f);
            face.corners[i] = first + int(place.ring) * sides + place.side % sides;
            face.picture[i++] = {part.minX + std::min(place.across, 1.0f) * (part.maxX - part.minX),
                                 part.minY + down * (part.maxY - part.minY)};
        }
    };
    const auto getAcross = [&](int side) {
        const float across = 0.5f + (float(side) + (sides == 4 ? 0.5f : 0)) / float(sides);
        return across > 0.999f ? across - 1 : across;
    };
    for (std::size_t i = 0; i < last; ++i) {
        for (int s = 0; s < sides; ++s) {
            const float from = getAcross(s), to = from + 1 / float(sides);
            add({i, s, from}, {i, s + 1, to}, {i + 1, s, from});
            add({i, s + 1, to}, {i + 1, s + 1, to}, {i + 1, s, from});
        }
    }
    for (int s = 1; s + 1 < sides && !tube.mIsOpen && level < 2; ++s) {
        const float start = getAcross(0), from = getAcross(s), to = getAcross(s + 1);
        add({0, 0, start}, {0, s + 1, to}, {0, s, from});
        add({last, 0, start}, {last, s, from}, {last, s + 1, to});
    }
}

// In rows, the longest tubes first. False: they have no room.
bool PlaceInRows(std::vector<Tube>& tubes, const std::vector<BFVector2>& sizes,
                 const std::vector<std::size_t>& order, float scale)
{
    constexpr float kGap = 1.0f / 64; // or the colours would mix from afar
    float x = 0, y = 0, height = 0;
    for (const std::size_t i : order) {
        const BFVector2 size = sizes[i] * scale;
        if (x + size.x + kGap > 1) {
            x = 0;
            y += std::exchange(height, 0.0f);
        }
        height = std::max(height, size.y + kGap);
        if (x + size.x + kGap > 1 || y + height > 1) {
            return false;
        }
        tubes[i].mPicture = {x + kGap / 2, x + kGap / 2 + size.x, y + kGap / 2, y + kGap / 2 + size.y};
        x += size.x + kGap;
    }
    return true;
}

} // namespace

void PlacePictures(std::vector<Tube>& tubes)
{
    std::vector<BFVector2> sizes;
    std::vector<std::size_t> order;
    for (const Tube& tube : tubes) {
        float round = 0;
        for (const TubeRing& ring : tube.mRings.Items()) {
            round = std::max(round, kBFPi * (ring.mDeep + ring.mWide) / 2);
        }
        order.push_back(sizes.size());
        sizes.push_back({round, tube.mRings.IsEmpty() ? 0 : PlaceRings(tube, 0, false).back().along});
    }
    std::ranges::stable_sort(order, std::greater(), [&](std::size_t i) { return sizes[i].y; });
    for (float scale = 8; !PlaceInRows(tubes, sizes, order, scale);) {
        scale *= 0.98f;
    }
}

SkinMesh BuildTubes(const std::vector<Tube>& tubes, int level)
{
    SkinMesh mesh;
    for (const Tube& tube : tubes) {
        if (tube.mRings.GetSize() < 2 || (tube.mIsSmall && level >= 2)) {
            continue;
        }
        AddTube(mesh, tube, level, false);
        if (tube.mIsPaired) {
            AddTube(mesh, tube, level, true);
        }
    }
    return mesh;
}
