#pragma once

#include "common/code/core/BFVector3.h"

#include <cstdint>

class SoftBodyCloth;

// Somebody slides down a rope.
struct RopeSlide {
    void Begin(std::int32_t human, const SoftBodyCloth& rope);
    void Advance(const SoftBodyCloth& rope); // by a step of the rope

    std::int32_t mHuman = -1;
    bool mIsActive = false, mHasArrived = false;
    BFVector3 mPoint, mMove; // where he is, and his last step
    std::size_t mLink = 0;
};
