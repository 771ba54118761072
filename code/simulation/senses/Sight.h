#pragma once

#include "common/code/core/BFVector3.h"

class SimHuman;

// A look from somebody's head at a point.
class Sight {
public:
    Sight(const SimHuman& observer, const BFVector3& point);

    float GetDistance() const { return mDistance; }
    // How surely he notices what is there: 1 straight ahead or close, 0 behind his back. The player's squad
    // keeps an eye on all that is before it.
    float GetAttention() const;
    bool IsBehind() const { return GetCosine() < 0; }
    bool IsClear() const; // but for people and panes

private:
    float GetCosine() const; // of the angle to where he looks, seen from above

    const SimHuman& mObserver;
    bool mIsPeeking; // round a corner
    BFVector3 mEye, mWay;
    float mDistance;
};
