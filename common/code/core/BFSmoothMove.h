#pragma once

#include "common/code/core/BFVector3.h"

// A move that speeds up for the first half of its time and slows down for the second.
class BFSmoothMove {
public:
    void Set(const BFVector3& start, const BFVector3& end, float duration, float startTime); // in seconds
    void Update(float time);

    const BFVector3& GetEnd() const { return mEnd; }
    const BFVector3& GetPosition() const { return mPosition; }
    const BFVector3& GetVelocity() const { return mVelocity; }

private:
    BFVector3 mStart, mEnd, mAcceleration, mPosition, mVelocity;
    float mDuration = 0, mStartTime = 0;
};
