#pragma once

#include "common/code/core/BFPlane.h"
#include "common/code/core/BFSphere.h"

#include <algorithm>
#include <array>

// The planes of a frustum: left, right, top, bottom, near, far. Points inside never have a negative distance.
struct BFFrustumPlanes {
    bool Excludes(const BFSphere& sphere) const
    {
        return std::ranges::any_of(planes, [&sphere](const BFPlane& plane) {
            return plane.GetDistance(sphere.center) <= -sphere.radius;
        });
    }

    std::array<BFPlane, 6> planes;
};
