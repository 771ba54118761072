#pragma once

#include "common/code/core/BFVector3.h"

#include <cstdint>
#include <vector>

// A corner from which one looks into a room before one enters it. Zones of the mission list them.
struct RoomEntryPoint {
    BFVector3 position;
    float heading; // into the room
};

struct RoomEntryZone {
    static constexpr std::int32_t kNone = -1;

    std::int32_t id = kNone;
    BFVector3 centre;
    std::vector<RoomEntryPoint> points;
};

RoomEntryZone FindEntryZone(const BFVector3& point); // in which it lies
RoomEntryZone GetEntryZone(std::int32_t id);
bool IsPointInZone(const BFVector3& point, std::int32_t zone); // on the ground
// The corner at a place that somebody looks at, seen in his direction.
bool FindRoomEntryPoint(const BFVector3& point, const BFVector3& direction, std::uint32_t& zone,
                        std::uint32_t& index);
