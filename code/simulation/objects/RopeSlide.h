#pragma once

#include "common/code/core/BFVector3.h"

#include <cstddef>

class SoftBodyCloth;

// A person sliding down a rope.
struct RopeSlide {
    void Advance(const SoftBodyCloth& rope); // call once per step of the rope's simulation

    bool mHasArrived = false;
    BFVector3 mPoint, mMove; // current position, and the last step
    std::size_t mLink = 0;
};
