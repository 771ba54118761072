#pragma once

#include "common/code/core/BFVector3.h"

class BFRoom;
class OzeSimController;
class SimDoor;
class SimHuman;

// Questions about the world that many ask.
class SimQueries {
public:
    // Both move the point onto what is below it. False: there is nothing, and it stays.
    static bool SnapToFloor(BFVector3& point); // one to stand on, also from a little below it
    static bool DropToFloor(BFVector3& point); // anything
    static BFRoom* GetRenderRoomBelow(const BFVector3& point);
    static BFRoom* GetRoomInfo(std::uint32_t index); // null when there is none

    // In SimQueriesUse.cpp; null when there is none.
    static OzeSimController* FindInteractionTarget(const SimHuman& human); // what he can use from where he is
    static SimDoor* FindDoorInFrontNearby(const SimHuman& human);

protected:
    SimQueries() = default;
};
