#pragma once

#include "common/code/core/BFVector3.h"

#include <cstdint>
#include <vector>

// A corner from which to look into a room before entering it. The mission's zones list them.
struct RoomEntryPoint {
    BFVector3 position;
    float heading; // yaw that faces into the room
};

struct RoomEntryZone {
    static constexpr std::int32_t kNone = -1;

    std::int32_t id = kNone;
    BFVector3 centre;
    std::vector<RoomEntryPoint> points;
};

RoomEntryZone FindEntryZone(const BFVector3& point); // id is kNone outside all zones
RoomEntryZone GetEntryZone(std::int32_t id);
bool IsPointInZone(const BFVector3& point, std::int32_t zone); // ignores the height
// Finds a corner within 1 m of the point that faces less than 90 degrees away from the direction.
bool FindRoomEntryPoint(const BFVector3& point, const BFVector3& direction, std::uint32_t& zone,
                        std::uint32_t& index);
