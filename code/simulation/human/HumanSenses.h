#pragma once

#include "common/code/core/BFVector3.h"

// How well a person sees and hears others, and how noticeable they are themselves.
struct HumanSenses {
    float mSightRange = 1, mDetectionRadius = 1;
    float mHearingThreshold = 0;
    float mLightLevel = 1;
    float mLightTime = -100, mSunTime = -100; // when mLightLevel and mIsSunlit were last updated
    bool mIsSunlit = true;
    float mSunlight = 1; // 0 to 1; follows mIsSunlit gradually, so that shadows fade in and out
    float mMotionLevel = -1;
    BFVector3 mLastAim;    // aim in the last frame: looking around counts as movement
    bool mIsAlert = false; // set for people with their hands up: hostages, or those who surrender by plan
};
