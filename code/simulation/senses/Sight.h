#pragma once

#include "common/code/core/BFVector3.h"

class SimHuman;

// A line of sight from a person's eyes to a point.
class Sight {
public:
    Sight(const SimHuman& observer, const BFVector3& point);

    float GetDistance() const { return mDistance; }
    // The chance of noticing what is there: 1 straight ahead or close, 0 behind the observer. The player's
    // squad notices everything in front of it.
    float GetAttention() const;
    bool IsBehind() const { return GetCosine() < 0; }
    bool IsClear() const; // people and panes don't block it

private:
    float GetCosine() const; // measures the horizontal angle to the view direction

    const SimHuman& mObserver;
    bool mIsPeeking; // leaning round a corner
    BFVector3 mEye, mWay;
    float mDistance;
};
