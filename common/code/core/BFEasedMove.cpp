#include "common/code/core/BFEasedMove.h"

#include <algorithm>

void BFEasedMove::Start(const BFVector3& from, const BFVector3& to, float duration, float now)
{
    mFrom = mPoint = from;
    mTo = to;
    mVelocity = {};
    mDuration = duration;
    mStart = now;
}

void BFEasedMove::Advance(float now)
{
    constexpr float kShortest = 0.001f;
    const float time = std::max(now - mStart, 0.0f), left = mDuration - time;
    if (mDuration <= kShortest || left <= 0) {
        mPoint = mTo;
        mVelocity = {};
        return;
    }
    const float half = mDuration / 2;
    const BFVector3 acceleration = (mTo - mFrom) / (half * half);
    const bool speedsUp = time < half;
    mPoint = speedsUp ? mFrom + acceleration * (time * time / 2) : mTo - acceleration * (left * left / 2);
    mVelocity = acceleration * (speedsUp ? time : left);
}
