#pragma once

#include "common/code/core/BFVector3.h"

#include <cstdint>

struct BFSimLadder;

// Who climbs does what his motion request says; all machines know it.
enum HumanClimbStep : std::uint32_t {
    kHangOn,
    kMountFoot,
    kMountHead,
    kClimbUp,
    kClimbDown,
    kSlideDown, // a ladder, or a rope
    kReachHead,
    kReachFoot,
    kLetGo,
    kOnlyDown, // somebody is above
    kOnlyUp    // somebody is below
};

struct HumanClimb { // a ladder or rope
    bool IsRope() const { return mRope != -1; }

    std::int32_t mRope = -1; // its id
    float mTop = 0, mBottom = 0;
    BFVector3 mStart; // on the floor: to there goes back who loses it
    float mTime = 0;  // since the step has begun, for who has no motions for it
};
