#pragma once

#include "common/code/core/BFVector3.h"

#include <cstdint>

class BFSimPortal;
class BFSimRoom;
class SimDoor;

// Whether one can walk through it now: neither a window nor a shut door.
bool IsPassable(const BFSimPortal& opening);
// In which one stands there, so that nobody gets past. Null for a wide passage.
const BFSimPortal* FindDoorwayAt(const BFSimRoom& room, const BFVector3& point);
const BFSimPortal* FindNearestDoorway(const BFSimRoom& room, const BFVector3& point); // null without any

// One that hangs free is only pushed aside when there is time for it.
bool NeedsOpening(const SimDoor& door, bool mindsHanging);
bool HangsInTheWay(const SimDoor& door); // so that nobody gets past
// One waits until it stands still. A leaf that hangs free may tremble for long against somebody.
bool IsInMotion(const SimDoor& door);
SimDoor* FindDoor(std::int32_t object); // null when it is none, or has gone
const BFSimPortal* FindOpeningOf(const SimDoor& door);
