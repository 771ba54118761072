#pragma once

#include "code/simulation/human/SimHumanState.h"
#include "common/code/framework/BFObjectStateUpdate.h"

#include <array>
#include <deque>

// What machines have told each other about a person, and the way back to it for one that is simulated
// elsewhere.
struct HumanReplica {
    static constexpr std::size_t kMostUpdates = 64;

    SimHumanState mReceived, mSent;
    std::deque<BFRef<BFObjectStateUpdate>> mKeyFrames, mTimed; // that wait for the next frame
    std::array<float, 16> mArrivals{};                         // newest first
    float mInterval = 0.1f;                                    // between them, on average
    float mLastSent = 0;
    bool mHasArrived = true; // at the received place
    BFVector3 mTarget;
    float mTimeToTarget = 0, mYawRate = 0, mPitchRate = 0;
};
