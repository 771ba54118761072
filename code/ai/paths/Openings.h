#pragma once

#include "common/code/core/BFVector3.h"

#include <cstdint>

class BFSimPortal;
class BFSimRoom;
class SimDoor;

// Whether people can walk through the opening now: it is neither a window nor a closed door.
bool IsPassable(const BFSimPortal& opening);
// The doorway that a person at that point blocks. Null if there is none, or if others can still pass.
const BFSimPortal* FindDoorwayAt(const BFSimRoom& room, const BFVector3& point);
const BFSimPortal* FindNearestDoorway(const BFSimRoom& room, const BFVector3& point); // null if there is none

// A door that hangs free counts only if `mindsHanging` is set: people in a hurry just push it aside.
bool NeedsOpening(const SimDoor& door, bool mindsHanging);
bool HangsInTheWay(const SimDoor& door); // whether a loose door blocks the opening
// People wait until a door is still. The slow trembling of one that hangs free doesn't count.
bool IsInMotion(const SimDoor& door);
SimDoor* FindDoor(std::int32_t object); // null if it isn't a door or no longer exists
const BFSimPortal* FindOpeningOf(const SimDoor& door);
