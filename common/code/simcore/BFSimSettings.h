#pragma once

#include "common/code/core/BFVector3.h"

// Axes and units of the simulated world. A unit is about 0.9 m: a person is 2 units tall.
struct BFSimSettings {
    static constexpr BFVector3 kUp{0, 0, 1};
    static constexpr BFVector3 kForward{1, 0, 0};
    static constexpr BFVector3 kRight{0, -1, 0};
    static constexpr float kGravity = -9.8f;
    static constexpr float kNavVertexRaise = 1.75f; // above a vertex, where the search for its floor begins
};
