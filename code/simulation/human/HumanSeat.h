#pragma once

#include "common/code/core/BFVector3.h"

#include <cstdint>

// A person's seat in a helicopter.
struct HumanSeat {
    bool IsTaken() const { return mHelicopter >= 0; }

    std::int32_t mHelicopter = -1;
    BFVector3 mPoint;
    bool mIsPlayerSeated = false;
};
