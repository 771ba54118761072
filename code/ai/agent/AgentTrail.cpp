#include "code/ai/agent/AgentTrail.h"

#include <algorithm>

void AgentTrail::Walk(const BFVector3& feet, BFSimRoom* room)
{
    constexpr float kSpacing = 0.9f, kJump = 3;
    const float step = FastSqrt((feet - mLast).XY().LengthSquared());
    if (step > kJump) { // teleported by a script: nobody can follow that way
        Clear();
    }
    mGate += step;
    mLast = feet;
    if (mCount == 0 || mGate > kSpacing) {
        std::ranges::rotate(mPoints, mPoints.end() - 1);
        mPoints[0] = {feet, room};
        mCount = std::min(mCount + 1, mPoints.size());
        mGate = 0;
    }
}

void AgentTrail::Add(const BFVector3& point, BFSimRoom* room)
{
    mLast = mCount == 0 ? point : mLast; // the distance counts from the newest point
    if (mCount < mPoints.size()) {
        mPoints[mCount++] = {point, room};
    }
}

bool StuckTimer::Update(const BFVector3& position, float time, float frameTime, bool wantsToMove)
{
    constexpr float kSampleInterval = 0.1f, kProgress = 0.25f, kPatience = 1;
    if (mLastSampleTime < 0) {
        mRecentPositions.fill(position);
    }
    if (mLastSampleTime < 0 || time - mLastSampleTime > kSampleInterval) {
        std::ranges::rotate(mRecentPositions, mRecentPositions.end() - 1);
        mRecentPositions[0] = position;
        mLastSampleTime = time;
    }
    if (BFVector3::DistanceSquared(position, mRecentPositions.back()) > kProgress * kProgress) {
        mStuckTime = 0;
    } else if (wantsToMove) {
        mStuckTime += frameTime;
    }
    const bool isStuck = mStuckTime >= kPatience;
    mStuckTime = isStuck ? 0 : mStuckTime;
    return isStuck;
}
