#pragma once

#include "common/code/core/BFVector3.h"

#include <cstdint>

class SoftBodyCloth;

// A person sliding down a rope.
struct RopeSlide {
    void Begin(std::int32_t human, const SoftBodyCloth& rope);
    void Advance(const SoftBodyCloth& rope); // call once per step of the rope's simulation

    std::int32_t mHuman = -1;
    bool mIsActive = false, mHasArrived = false;
    BFVector3 mPoint, mMove; // current position, and the last step
    std::size_t mLink = 0;
};
