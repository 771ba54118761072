#include "code/ai/behaviors/agent/BlastShelter.h"

#include "code/simulation/SimQueries.h"
#include "code/simulation/human/BlastReach.h"
#include "common/code/core/BFIntersect2D.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>

namespace {

// People who are in the path of the throw already may leave it on either side.
bool StepsIntoThrow(const BFVector2& from, const BFVector2& to, const BFVector2& thrower,
                    const BFVector2& target)
{
    constexpr float kWidth = 0.8f;
    const auto isThere = [&](const BFVector2& point) {
        return PointSegmentDistanceSquared2D(point, thrower, target) < kWidth * kWidth;
    };
    return isThere(to) ||
           (!isThere(from) && SegmentsMeet2D(from, to, thrower, target) == BFLineMeeting::kMeet);
}

BFVector3 FindStartOnMesh(const BFVector3& from) // the person may stand at its edge
{
    BFVector3 start = from;
    if (const BFSimRoom* const room = BFSimScene::Get()->FindRoomBelow(from)) {
        BFSimScene::Get()->GetNavMesh().FindNearestNodes(room->GetID(), from, &start);
    }
    return start;
}

} // namespace

bool BlastShelter::Covers(const BFVector3& feet) const
{
    const BFVector3 ways[] = {{mOff, 0, 0}, {-mOff, 0, 0}, {0, mOff, 0}, {0, -mOff, 0}};
    return std::ranges::none_of(
        ways, [&](const BFVector3& way) { return IsOpenToBlast(feet, mExplosion, mCentre + way); });
}

std::optional<BFVector3> BlastShelter::Find(const BFVector3& from, std::span<const BFVector3> taken) const
{
    constexpr float kFarthest = 6, kStep = 0.75f;
    constexpr int kWays = 12;
    if (Covers(from)) {
        return from;
    }
    const BFVector3 start = FindStartOnMesh(from);
    const float away = YawOf(from - mCentre);
    for (float distance = kStep; distance <= kFarthest; distance += kStep) {
        for (int way = 0; way < kWays; ++way) {
            const int turn = way % 2 ? (way + 1) / 2 : -way / 2; // first straight away from the blast
            BFVector3 spot = from + DirectionFromAngles(away + float(turn) * 2 * kBFPi / kWays) * distance;
            std::int32_t node = kNoNavNode;
            if (IsFree(from, spot, taken) && SimQueries::SnapToFloor(spot) &&
                !NavMesh::IsStraightPathBlocked(start, spot, node, kAnyRoom) && Covers(spot)) {
                return spot;
            }
        }
    }
    return std::nullopt;
}

// Whether nobody else is at the spot or going there, and the way to it avoids the path of the coming throw.
bool BlastShelter::IsFree(const BFVector3& from, const BFVector3& spot,
                          std::span<const BFVector3> taken) const
{
    constexpr float kWidth = 0.8f;
    return std::ranges::none_of(taken,
                                [&](const BFVector3& other) {
                                    return BFVector3::DistanceSquared(spot, other) < kWidth * kWidth;
                                }) &&
           !(mThrower && StepsIntoThrow(from.XY(), spot.XY(), mThrower->XY(), mCentre.XY()));
}
