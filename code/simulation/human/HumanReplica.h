#pragma once

#include "code/simulation/human/SimHumanState.h"
#include "code/simulation/human/SimHumanStateUpdate.h"

#include <array>
#include <deque>

// What machines have told each other about a person, and the way back to it for one that is simulated
// elsewhere.
struct HumanReplica {
    static constexpr std::size_t kMostUpdates = 64;
    using Queue = std::deque<BFRef<SimHumanStateUpdate>>; // those that wait for the next frame

    void Put(Queue& queue, const BFRef<SimHumanStateUpdate>& update)
    {
        queue.push_back(update);
        if (queue.size() > kMostUpdates) {
            queue.pop_front();
        }
    }

    struct View { // of a player, with what he has told his squad
        bool operator==(const View&) const = default;

        float mZoom = 1;
        bool mIsZoomed = false, mIsScoped = false;
        std::uint32_t mVision = 0;
        std::int32_t mOrder = -1, mManner = -1;
    };

    struct Step {
        float time;
        BFVector3 place;
    };

    SimHumanState mReceived, mSent;
    View mRecorded;                    // by a replay
    Queue mKeyFrames, mTimed;          // the latter say between which key frames they belong
    std::array<float, 16> mArrivals{}; // newest first
    std::deque<Step> mTrail;           // where he was lately
    float mInterval = 0.1f;            // between them, on average
    bool mIsCrowded = false;           // several came in one frame, which the log knows by now
    float mLastSent = 0, mLastKeyFrame = 0;
    bool mTellsKeys = false; // his owner, with each place: older programs don't
    bool mHasArrived = true; // at the received place
    BFVector3 mTarget;
    float mTimeToTarget = 0, mYawRate = 0, mPitchRate = 0;
};
