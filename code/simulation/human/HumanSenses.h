#pragma once

#include "common/code/core/BFVector3.h"

// What a person perceives, and how he is perceived.
struct HumanSenses {
    float mSightRange = 1, mDetectionRadius = 1;
    float mHearingThreshold = 0;
    float mLightLevel = 1;
    float mLightTime = -100, mSunTime = -100; // when these two were looked at last
    bool mIsSunlit = true;
    float mMotionLevel = -1;
    BFVector3 mLastAim; // of the last frame: who looks about is seen to move
    bool mIsAlert = false;
};
