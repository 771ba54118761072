#pragma once

#include "common/code/framework/BFClockMgr.h"

#include <utility>

// Spreads costly tests: of all things of a kind, one has its turn in a frame.
class FrameTurn {
public:
    bool Take() // false when another one had it
    {
        const float now = BFClockMgr::Get()->GetTime();
        return std::exchange(mLast, now) != now;
    }

private:
    float mLast = -1;
};
