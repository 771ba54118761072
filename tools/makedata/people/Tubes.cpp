#include "tools/makedata/people/Tubes.h"

#include "common/code/core/BFPerlinNoise.h"
#include "tools/makedata/Hills.h"
#include "tools/makedata/Names.h"
#include "tools/makedata/people/TubeMelter.h"
#include "tools/makedata/people/TubeRings.h"
#include "tools/makedata/people/TubeSmoother.h"

#include <functional>
#include <utility>

constinit const Form<TubeRing> TubeRing::kForm = {
    .fields{
        {"bone", Into<&TubeRing::mBone>},
        {"at", Into<&TubeRing::mAt>},
        {"deep", Into<&TubeRing::mDeep>},
        {"wide", Into<&TubeRing::mWide>},
        {"square", Into<&TubeRing::mSquare>},
        {"near", Into<&TubeRing::mIsNearby>},
    },
    .unknown = kUnknownNames,
};

constinit const Form<TubePush> TubePush::kForm = {
    .fields{
        {"bone", Into<&TubePush::mBone>},
        {"at", Into<&TubePush::mAt>},
        {"size", Into<&TubePush::mSize>},
        {"by", Into<&TubePush::mBy>},
    },
    .unknown = kUnknownNames,
};

constinit const Form<TubeFolds> TubeFolds::kForm = {
    .fields{
        {"from", Into<&TubeFolds::mFrom>},
        {"to", Into<&TubeFolds::mTo>},
        {"round", Into<&TubeFolds::mRound>},
        {"deep", Into<&TubeFolds::mDeep>},
        {"length", Into<&TubeFolds::mLength>},
        {"slant", Into<&TubeFolds::mSlant>},
        {"bend", Into<&TubeFolds::mBend>},
        {"seed", Into<&TubeFolds::mSeed>},
    },
    .unknown = kUnknownNames,
};

constinit const Form<TubePatch> TubePatch::kForm = {
    .fields{
        {"cloth", Into<&TubePatch::mCloth>},
        {"down", Into<&TubePatch::mDown>},
        {"round", Into<&TubePatch::mRound>},
        {"high", Into<&TubePatch::mHigh>},
        {"wide", Into<&TubePatch::mWide>},
        {"turn", Into<&TubePatch::mTurn>},
        {"corner", Into<&TubePatch::mCorner>},
        {"thick", Into<&TubePatch::mThick>},
        {"soft", Into<&TubePatch::mSoft>},
        {"frame", Into<&TubePatch::mFrame>},
        {"stitch", Into<&TubePatch::mStitch>},
        {"pair", Into<&TubePatch::mIsPaired>},
        {"count", Into<&TubePatch::mCount>},
        {"stepDown", Into<&TubePatch::mStepDown>},
        {"stepRound", Into<&TubePatch::mStepRound>},
    },
    .unknown = kUnknownNames,
};

constinit const Form<Tube> Tube::kForm = {
    .fields{
        {"cloth", Into<&Tube::mCloth>},
        {"sides", Into<&Tube::mSides>},
        {"square", Into<&Tube::mSquare>},
        {"melts", Into<&Tube::mMelts>},
        {"fine", Into<&Tube::mFine>},
        {"open", Into<&Tube::mIsOpen>},
        {"pair", Into<&Tube::mIsPaired>},
        {"small", Into<&Tube::mIsSmall>},
        {"near", Into<&Tube::mIsNearby>},
        {"far", Into<&Tube::mIsFar>},
    },
    .elements{
        {"Ring", Into<&Tube::mRings, Each<std::uint32_t>>},
        {"Push", Into<&Tube::mPushes, Each<std::uint32_t>>},
        {"Folds", Into<&Tube::mFolds, Each<std::uint32_t>>},
        {"Patch", Into<&Tube::mPatches, Each<std::uint32_t>>},
    },
    .unknown = kUnknownNames,
};

float TubeFolds::GetHeight(float down, float round) const
{
    const float end = (mTo - mFrom) / 4, angle = 2 * kBFPi * (round + mSlant * down);
    const float part = GetStep(mFrom, mFrom + end, down) * GetStep(mTo, mTo - end, down) *
                       (mRound < 0 ? 1 : (1 + std::cos(2 * kBFPi * (round - mRound))) / 2);
    if (part == 0) {
        return 0;
    }
    const float hill = BFPerlinNoise::Get().PerlinNoise3D(mBend * std::cos(angle) + 2.3f * float(mSeed),
                                                          mBend * std::sin(angle) + 0.4f, down / mLength);
    return part * mDeep * (2.5f * std::sqrt(hill * hill + 0.004f) - 0.5f); // round ridges, narrow creases
}

namespace {

bool IsOfArm(int bone)
{
    return (bone >= kLeftUpperarm && bone <= kLeftHand) || bone >= kRightUpperarm;
}

// The direction of the body's front, perpendicular to the tube.
BFVector3 FindFront(int bone, const BFVector3& way)
{
    const BFVector3 front = IsOfArm(bone)            ? GetRestPose()[bone].rotation.Rotate({0, 0, 1})
                            : std::abs(way.x) > 0.8f ? BFVector3(0, 0, 1)
                                                     : BFVector3(1, 0, 0);
    return (front - front.Dot(way) * way).GetNormalized();
}

void FollowJoints(SkinCorner& corner, int bone, const BFVector3& middle)
{
    constexpr float kReach = 0.07f; // range of a joint's influence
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
        return; // heads don't bend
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

class TubeBuilder {
public:
    TubeBuilder(SkinMesh& mesh, const Tube& tube, int level, bool isRight)
        : mMesh(mesh), mTube(tube), mLevel(level), mIsRight(isRight),
          mRings(PlaceRings(tube, level, isRight)), mLength(std::max(mRings.back().down, 1e-6f)),
          mFirst(int(mesh.corners.size())), mSides(level == 0   ? tube.mSides
                                                   : level == 1 ? std::max(4, tube.mSides * 5 / 8)
                                                                : (level == 2 ? 4 : 3)),
          mOffset(mSides == 4 || mSides % 2 != 0 ? 0.5f : 0) // boxes have a flat front, others a back edge
    {
    }

    void Build()
    {
        for (std::size_t i = 0; i < mRings.size(); ++i) {
            AddRing(mRings[i], GetWay(i));
        }
        for (std::size_t i = 0; i + 1 < mRings.size(); ++i) {
            for (int s = 0; s < mSides; ++s) {
                const float from = GetRound(s), to = from + 1 / float(mSides);
                AddFace({i, s, from}, {i, s + 1, to}, {i + 1, s, from});
                AddFace({i, s + 1, to}, {i + 1, s + 1, to}, {i + 1, s, from});
            }
        }
        if (!mTube.mIsOpen && mLevel < 2) {
            AddEnds();
        }
    }

private:
    struct Spot {
        std::size_t ring;
        int side;
        float round;
    };

    float GetRound(int side) const // 0.5 in front
    {
        const float round = 0.5f + (float(side) + mOffset) / float(mSides);
        return round > 0.999f ? round - 1 : round;
    }

    BFVector3 GetWay(std::size_t ring) const // along the tube; rings at its ends may share their middle
    {
        constexpr float kLeast = 0.015f;
        const std::size_t last = mRings.size() - 1;
        BFVector3 way;
        for (std::size_t reach = 1; reach <= last && way.Length() < kLeast; ++reach) {
            way = mRings[std::min(ring + reach, last)].middle - mRings[ring - std::min(ring, reach)].middle;
        }
        return way.GetNormalized();
    }

    void AddRing(const PlacedRing& ring, const BFVector3& way)
    {
        constexpr std::array<float, kDetailLevels> kWiden = {1, 1.03f, 1.22f, 1.42f}; // few sides look thin
        const BFVector3 front = FindFront(ring.bone, way), side = way.Cross(front);
        SkinCorner corner;
        corner.down = ring.down;
        corner.girth = kBFPi * (ring.form.x + ring.form.y) / 2;
        FollowJoints(corner, ring.bone, ring.middle);
        for (int s = 0; s < mSides; ++s) {
            const float angle = 2 * kBFPi * (float(s) + mOffset) / float(mSides);
            const float x = std::cos(angle), y = std::sin(angle);
            const float box = 1 / std::max(std::abs(x), std::abs(y));
            const float reach = std::lerp(kWiden[std::size_t(mLevel)], box, ring.form.z) / 2;
            const BFVector3 out = (x / ring.form.x * front + y / ring.form.y * side).GetNormalized();
            corner.position = ring.middle + reach * (x * ring.form.x * front + y * ring.form.y * side);
            corner.position += GetFolds(ring.down, Mirror(GetRound(s))) * out + GetPush(corner.position);
            mMesh.corners.push_back(corner);
        }
    }

    float Mirror(float round) const { return mIsRight ? 1 - round : round; }

    float GetFolds(float down, float round) const
    {
        float height = 0;
        for (const TubeFolds& folds : mTube.mFolds.Items()) {
            height += mLevel == 0 ? folds.GetHeight(down, round) : 0;
        }
        return height;
    }

    BFVector3 GetPush(const BFVector3& position) const
    {
        BFVector3 way;
        for (const TubePush& push : mTube.mPushes.Items()) {
            const bool isOnBothSides = !mTube.mIsPaired && push.mAt.y != 0;
            for (const bool isRight : {mIsRight, !mIsRight}) {
                if (isRight == mIsRight || isOnBothSides) {
                    const PlacedBone bone = FindBone(push.mBone, isRight);
                    const BFVector3 gap = position - Place(bone, push.mAt);
                    const float distance =
                        BFVector3(gap.x / push.mSize.x, gap.y / push.mSize.y, gap.z / push.mSize.z).Length();
                    way += GetStep(1, 0, distance) * Turn(bone, push.mBy);
                }
            }
        }
        return way;
    }

    void AddEnds()
    {
        const std::size_t last = mRings.size() - 1;
        for (int s = 1; s + 1 < mSides; ++s) {
            const float start = GetRound(0), from = GetRound(s), to = GetRound(s + 1);
            AddFace({0, 0, start}, {0, s + 1, to}, {0, s, from});
            AddFace({last, 0, start}, {last, s, from}, {last, s + 1, to});
        }
    }

    void AddFace(const Spot& a, const Spot& b, const Spot& c)
    {
        SkinFace& face = mMesh.faces.emplace_back();
        face.cloth = mTube.mCloth;
        face.tube = &mTube;
        face.isMirrored = mIsRight;
        for (std::size_t i = 0; const Spot& place : {a, b, c}) {
            const BFRect& part = mTube.mPicture;
            const float round = Mirror(std::min(place.round, 1.0f)), down = mRings[place.ring].down / mLength;
            face.corners[i] = mFirst + int(place.ring) * mSides + place.side % mSides;
            face.picture[i++] = {std::lerp(part.minX, part.maxX, round),
                                 std::lerp(part.minY, part.maxY, down)};
        }
    }

    SkinMesh& mMesh;
    const Tube& mTube;
    int mLevel;
    bool mIsRight;
    Rings mRings;
    float mLength;
    int mFirst, mSides;
    float mOffset; // angle of the first corner from the front, in sides
};

void AddTube(SkinMesh& mesh, const Tube& tube, int level, bool isRight)
{
    // Cosines of the angles from which edges are sharp. With few sides, round shapes have large angles, too.
    constexpr std::array<float, kDetailLevels> kSharpEdges = {0.45f, 0.2f, -2, -2};
    const std::size_t firstCorner = mesh.corners.size(), firstFace = mesh.faces.size();
    TubeBuilder(mesh, tube, level, isRight).Build();
    TubeSmoother(mesh, firstCorner, firstFace, kSharpEdges[std::size_t(level)]).Smooth();
}

// Places the tubes in rows, the longest ones first; false if there is no room.
bool PlaceInRows(std::vector<Tube>& tubes, const std::vector<BFVector2>& sizes,
                 const std::vector<std::size_t>& order, float scale)
{
    constexpr float kGap = 1.0f / 64; // otherwise their colours would mix in small mip levels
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
        const float length = tube.mRings.IsEmpty() ? 0 : PlaceRings(tube, 0, false).back().down;
        sizes.push_back((tube.mIsFar ? 0 : tube.mSharp) * BFVector2(round, length));
    }
    std::ranges::stable_sort(order, std::greater(), [&](std::size_t i) { return sizes[i].y; });
    for (float scale = 8; !PlaceInRows(tubes, sizes, order, scale);) {
        scale *= 0.98f;
    }
    for (std::size_t i = 1; i < tubes.size(); ++i) {
        if (tubes[i].mIsFar) { // shares the texture of the tube before it
            tubes[i].mPicture = tubes[i - 1].mPicture;
        }
    }
}

SkinMesh BuildTubes(const std::vector<Tube>& tubes, int level)
{
    SkinMesh mesh;
    std::vector<TubeMelter::Part> parts;
    for (const Tube& tube : tubes) {
        if (tube.mRings.GetSize() < 2 || (tube.mIsSmall && level >= 2) ||
            (level == 0 ? tube.mIsFar : tube.mIsNearby)) {
            continue;
        }
        for (const bool isRight : {false, true}) {
            if (!isRight || tube.mIsPaired) {
                const std::size_t first = mesh.faces.size();
                AddTube(mesh, tube, level, isRight);
                parts.push_back({&tube, first, mesh.faces.size()});
            }
        }
    }
    if (level < 2) {
        TubeMelter(mesh, parts).Melt();
    }
    return mesh;
}
