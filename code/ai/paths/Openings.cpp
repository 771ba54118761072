#include "code/ai/paths/Openings.h"

#include "code/simulation/objects/SimDoor.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/OzeGameConstants.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>
#include <cmath>

bool IsPassable(const BFSimPortal& opening)
{
    return !opening.mIsWindow && std::ranges::none_of(opening.mObjects, [](BFSimEntity* object) {
        const auto* const door = dynamic_cast<SimDoor*>(object);
        return door && !door->IsPassage();
    });
}

const BFSimPortal* FindDoorwayAt(const BFSimRoom& room, const BFVector3& point)
{
    constexpr float kNarrow = 2, kBefore = 0.9f;
    const auto isFilled = [&point](const BFSimPortal* portal) {
        const auto [start, end] = portal->GetGroundSegment();
        const BFVector2 width = end - start, way = point.XY() - start;
        const float length = std::sqrt(width.LengthSquared()), along = way.Dot(width) / length;
        return !portal->mIsWindow && length < kNarrow && along >= 0 && along <= length &&
               std::abs(way.Cross(width)) < kBefore * length &&
               std::abs(point.z - portal->mCentre.z) < kNarrow;
    };
    const auto found = std::ranges::find_if(room.mPortals, isFilled);
    return found == room.mPortals.end() ? nullptr : *found;
}

const BFSimPortal* FindNearestDoorway(const BFSimRoom& room, const BFVector3& point)
{
    const BFSimPortal* nearest = nullptr;
    for (const BFSimPortal* const portal : room.mPortals) {
        if (!portal->mIsWindow && (!nearest || BFVector3::DistanceSquared(portal->mCentre, point) <
                                                   BFVector3::DistanceSquared(nearest->mCentre, point))) {
            nearest = portal;
        }
    }
    return nearest;
}

bool NeedsOpening(const SimDoor& door, bool mindsHanging)
{
    return door.IsInWorld() && !door.HasFlag(SimDynamic::kDestroyed) &&
           (!door.HasFlag(SimDoor::kOpen) || (mindsHanging && door.HasFlag(SimDynamic::kHangsFree)) ||
            (door.HasFlag(SimDoor::kAjar) && door.IsBelowMaxOpenAngle()));
}

bool HangsInTheWay(const SimDoor& door)
{
    constexpr float kNarrow = 1;
    return door.HasFlag(SimDynamic::kHangsFree) && door.GetOpeningAngle() < kNarrow;
}

bool IsInMotion(const SimDoor& door)
{
    constexpr float kSlow = 0.15f;
    const bool rests =
        door.HasFlag(SimDynamic::kHangsFree) && door.GetMotionLevel() * OzeGameConstants::kMaxSpeed < kSlow;
    return door.IsAnimating() && !rests;
}

SimDoor* FindDoor(std::int32_t object)
{
    return BFGameObjectMgr::Find<SimDoor>(object);
}

const BFSimPortal* FindOpeningOf(const SimDoor& door)
{
    const auto& portals = BFSimScene::Get()->GetPortals();
    const auto found = std::ranges::find_if(portals, [&door](const std::unique_ptr<BFSimPortal>& portal) {
        return std::ranges::find(portal->mObjects, &door) != portal->mObjects.end();
    });
    return found == portals.end() ? nullptr : found->get();
}
