#pragma once

#include "common/code/core/BFVector3.h"

#include <cstdint>

struct BFSimLadder;

// The steps of a climb: the values of HumanControls::mMotionRequest, which all machines share.
enum HumanClimbStep : std::uint32_t {
    kHangOn,
    kMountFoot,
    kMountHead,
    kClimbUp,
    kClimbDown,
    kSlideDown, // down a ladder or rope
    kReachHead,
    kReachFoot,
    kLetGo,
    kOnlyDown, // another person is above
    kOnlyUp    // another person is below
};

struct HumanClimb { // the current ladder or rope
    bool IsRope() const { return mRope != -1; }
    void SetFloor(const BFVector3& place, float height) // the floor under a person on a rope
    {
        mBottom = height;
        mStart = {place.x, place.y, height};
    }

    std::int32_t mRope = -1; // object id; -1: a ladder
    float mTop = 0, mBottom = 0;
    BFVector3 mStart; // the person returns here if the climb fails
    float mTime = 0;  // seconds since the step began; ends it for people without motions
};
