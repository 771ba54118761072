#pragma once

#include "code/simulation/human/SimHumanState.h"
#include "code/simulation/human/SimHumanStateUpdate.h"

#include <array>
#include <deque>

// A person's replication state: the updates sent and received, and how a person simulated elsewhere is
// steered to the last received position.
struct HumanReplica {
    static constexpr std::size_t kMostUpdates = 64;
    using Queue = std::deque<BFRef<SimHumanStateUpdate>>; // updates waiting for the next frame

    void Put(Queue& queue, const BFRef<SimHumanStateUpdate>& update)
    {
        queue.push_back(update);
        if (queue.size() > kMostUpdates) {
            queue.pop_front();
        }
    }

    struct View { // a player's view and squad orders, as recorded for replays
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
    View mRecorded;                    // last sent to the replay recorder
    Queue mKeyFrames, mTimed;          // mTimed updates wait for the key frame with the same event time
    std::array<float, 16> mArrivals{}; // newest first
    std::deque<Step> mTrail;           // recent places
    float mInterval = 0.1f;            // average time between updates, in seconds
    float mDelay = 0;                  // seconds that the newest update took, plus the clocks' offset
    float mLateness = 0;               // how much longer it took than the update before, in seconds
    bool mIsCrowded = false;           // several updates came in one frame; already logged
    float mLastSent = 0, mLastKeyFrame = 0;
    bool mTellsKeys = false; // the owner sends held keys with each place; older versions don't
    bool mHasArrived = true; // false while moving to the received place
    BFVector3 mTarget;
    float mTurnTime = -1, mTurnedFrom = 0; // when its own motion last turned it, and the heading before
    float mTimeToTarget = 0, mBodyYawRate = 0, mYawRate = 0, mPitchRate = 0;
};
