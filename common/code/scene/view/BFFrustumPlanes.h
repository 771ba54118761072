#pragma once

#include "common/code/core/BFPlane.h"

#include <array>

// The sides of a view volume: left, right, top, bottom, near, far. Points inside have no negative distance.
struct BFFrustumPlanes {
    std::array<BFPlane, 6> planes;
};
