#pragma once

#include "common/code/framework/BFClockMgr.h"

#include <algorithm>
#include <limits>
#include <utility>

// Spreads costly tests over frames: of all objects that share a FrameTurn, only one may test per frame.
// Those that have waited longest since their last test come first.
class FrameTurn {
public:
    bool Take(float lastTest) // in game time; false: ask again in the next frame
    {
        const float now = BFClockMgr::Get()->GetTime();
        if (std::exchange(mFrame, now) != now) {
            mIsTaken = false;
            mOldestWaiting = std::exchange(mOldestRefused, kNone);
        }
        if (mIsTaken || lastTest > mOldestWaiting) {
            mOldestRefused = std::min(mOldestRefused, lastTest);
            return false;
        }
        mIsTaken = true;
        return true;
    }

private:
    static constexpr float kNone = std::numeric_limits<float>::max();

    float mFrame = -1; // game time of the current frame
    bool mIsTaken = false;
    // The earliest last test among the objects that had to wait:
    float mOldestWaiting = kNone; // in the frame before
    float mOldestRefused = kNone; // in the current frame
};
