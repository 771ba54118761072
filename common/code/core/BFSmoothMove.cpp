/*
 * Computes position and velocity for a move with constant acceleration and equal braking; Set
 * fixes the curve and Update evaluates it for any time, without depending on earlier updates.
 */
#include "common/code/core/BFSmoothMove.h"

void BFSmoothMove::Set(const BFVector3& start, const BFVector3& end, float duration, float startTime)
{
    const bool atOnce = duration <= 0.001f;
    const float half = duration / 2;
    mStart = start;
    mEnd = end;
    // Half the distance is covered in half the time: 8 units in 4 seconds need 8 / (2 * 2) = 2.
    mAcceleration = atOnce ? BFVector3() : (end - start) / (half * half);
    mPosition = atOnce ? end : start;
    mVelocity = {};
    mDuration = duration;
    mStartTime = startTime;
}

void BFSmoothMove::Update(float time)
{
    const float t = time - mStartTime;
    const float left = mDuration - t;
    if (left <= 0) {
        mPosition = mEnd;
        mVelocity = {};
    } else if (t < mDuration / 2) {
        mPosition = mStart + mAcceleration * (t * t / 2);
        mVelocity = mAcceleration * t;
    } else { // the first half played backwards from the end
        mPosition = mEnd - mAcceleration * (left * left / 2);
        mVelocity = mAcceleration * left;
    }
}
