#pragma once

#include "common/code/core/BFVector3.h"

// A move between two points that starts from rest, is fastest half-way and ends at rest.
class BFEasedMove {
public:
    void Start(const BFVector3& from, const BFVector3& to, float duration, float now);
    void Advance(float now);
    const BFVector3& GetPoint() const { return mPoint; }
    const BFVector3& GetVelocity() const { return mVelocity; }
    bool IsDone() const { return mPoint == mTo; }

private:
    BFVector3 mFrom, mTo, mPoint, mVelocity;
    float mDuration = 0, mStart = 0;
};
