#include "code/ai/behaviors/agent/BlastShelter.h"

#include "code/ai/behaviors/agent/LocationBehavior.h"
#include "code/ai/paths/NMPathFinder.h"
#include "code/ai/paths/Openings.h"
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

// The rooms nearby that can be reached without opening a door, as that takes too long.
std::vector<const BFSimRoom*> ListOpenRooms(const BFVector3& from, float reach)
{
    std::vector<const BFSimRoom*> rooms = {BFSimScene::Get()->FindRoomBelow(from)};
    for (std::size_t i = 0; i < rooms.size() && rooms[i]; ++i) {
        for (const BFSimPortal* const opening : rooms[i]->mPortals) {
            const BFSimRoom* const next = opening->GetOtherRoom(rooms[i]);
            if (next && opening->IsWithin(from, reach) && IsPassable(*opening) &&
                std::ranges::find(rooms, next) == rooms.end()) {
                rooms.push_back(next);
            }
        }
    }
    return rooms;
}

} // namespace

bool BlastShelter::Covers(const BFVector3& feet) const
{
    const auto open = std::ranges::find_if(
        mErrors, [&](const BFVector3& error) { return IsOpenToBlast(feet, mExplosion, mCentre + error); });
    if (open == mErrors.end()) {
        return true;
    }
    std::swap(*open, mErrors.front());
    return false;
}

bool BlastShelter::CoversWay(const BFVector3& from, const BFVector3& to) const
{
    constexpr float kStep = 1;
    const BFSimScene& scene = *BFSimScene::Get();
    const BFSimRoom* const start = scene.FindRoomBelow(from);
    const BFSimRoom* const end = scene.FindRoomBelow(to);
    NMPathFinder finder(scene.GetNavMesh());
    BehaviorList way;
    if (!start || !end ||
        finder.FindPath({from, start->GetID()}, {to, end->GetID()}, &way) == NMPathFinder::kNoWay) {
        return false;
    }
    BFVector3 feet = from;
    for (std::size_t i = 0; const Behavior* const leg = way.GetLeafAt(i); ++i) {
        if (leg->GetType() != LocationBehavior::kType) { // a ladder
            continue;
        }
        const BFVector3 corner = static_cast<const LocationBehavior*>(leg)->GetTarget();
        const BFVector3 step = (corner - feet).GetNormalized() * kStep;
        for (float left = BFVector3::Distance(feet, corner); left > 0; left -= kStep) {
            if (!Covers(feet)) {
                return false;
            }
            feet = feet + step;
        }
        feet = corner;
    }
    return Covers(feet);
}

std::optional<BFVector3> BlastShelter::Find(const BFVector3& from, std::span<const BFVector3> taken) const
{
    constexpr float kFarthest = 6, kStep = 0.75f;
    constexpr int kWays = 12;
    if (Covers(from)) {
        return from;
    }
    const BFVector3 start = FindStartOnMesh(from);
    const std::vector<const BFSimRoom*> rooms = ListOpenRooms(start, kFarthest);
    const float away = YawOf(from - mCentre);
    for (float distance = kStep; distance <= kFarthest; distance += kStep) {
        for (int way = 0; way < kWays; ++way) {
            const int turn = way % 2 ? (way + 1) / 2 : -way / 2; // first straight away from the blast
            BFVector3 spot = from + DirectionFromAngles(away + float(turn) * 2 * kBFPi / kWays) * distance;
            std::int32_t node = kNoNavNode;
            if (IsFree(from, spot, taken) && SimQueries::SnapToFloor(spot) &&
                !NavMesh::IsStraightPathBlocked(start, spot, node, kAnyRoom) &&
                std::ranges::find(rooms, BFSimScene::Get()->FindRoomBelow(spot)) != rooms.end() &&
                Covers(spot)) {
                return spot;
            }
        }
    }
    return std::nullopt;
}

std::optional<BFVector3> BlastShelter::FindFar(const BFVector3& from, std::span<const BFVector3> taken) const
{
    constexpr float kReach = 12, kStep = 2; // kReach: how far people run before the blast
    constexpr int kWays = 12;
    const BFSimScene& scene = *BFSimScene::Get();
    const std::vector<const BFSimRoom*> rooms = ListOpenRooms(from, kReach);
    NMPathFinder finder(scene.GetNavMesh());
    std::optional<BFVector3> nearest;
    float shortest = kReach;
    for (float distance = kStep; rooms.front() && distance < shortest; distance += kStep) {
        for (int way = 0; way < kWays; ++way) {
            BFVector3 spot = from + DirectionFromAngles(float(way) * 2 * kBFPi / kWays) * distance;
            const BFSimRoom* const room = SimQueries::SnapToFloor(spot) ? scene.FindRoomBelow(spot) : nullptr;
            if (!room || std::ranges::find(rooms, room) == rooms.end() ||
                scene.GetNavMesh().FindNodeContaining(spot, room->GetID()) == kNoNavNode ||
                !IsFree(from, spot, taken) || !Covers(spot)) {
                continue;
            }
            const float length =
                finder.FindPath({from, rooms.front()->GetID()}, {spot, room->GetID()}, nullptr);
            if (length != NMPathFinder::kNoWay && length < shortest) {
                shortest = length;
                nearest = spot;
            }
        }
    }
    return nearest;
}

std::optional<BFVector3> BlastShelter::FindFarthest(const BFVector3& from) const
{
    constexpr float kWay = 7;
    constexpr int kWays = 12;
    const BFVector3 start = FindStartOnMesh(from);
    std::optional<BFVector3> farthest;
    float most = BFVector3::DistanceSquared(from, mCentre) + 1;
    for (int way = 0; way < kWays; ++way) {
        const BFVector3 direction = DirectionFromAngles(float(way) * 2 * kBFPi / kWays);
        const BFVector3 end = BFSimScene::Get()->GetNavMesh().CastRayToBoundary(start, direction.XY() * kWay);
        if (const float distance = BFVector3::DistanceSquared(end, mCentre); distance > most) {
            most = distance;
            farthest = end;
        }
    }
    return farthest;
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
