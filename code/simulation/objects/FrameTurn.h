#pragma once

#include "common/code/framework/BFClockMgr.h"

#include <utility>

// Spreads costly tests over frames: of all objects that share a FrameTurn, only one may test per frame.
class FrameTurn {
public:
    bool Take() // false: another object has tested in this frame
    {
        const float now = BFClockMgr::Get()->GetTime();
        return std::exchange(mLast, now) != now;
    }

private:
    float mLast = -1;
};
