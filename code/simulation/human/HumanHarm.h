#pragma once

#include "common/code/core/BFVector3.h"
#include "common/code/sound/SndEmitterRef.h"

#include <cstdint>

struct HumanHarm {
    enum Gas : std::uint8_t { kNoGas, kThinGas, kDazingGas, kDeadlyGas };

    std::uint8_t mGas = kNoGas;
    BFVector3 mGasSource;
    float mGasInnerRadius = 0, mGasOuterRadius = 0; // between them it grows thinner
    float mGasTime = 0;                             // left
    float mDaze = 0;                                // by it, 0 to 1
    SndEmitterRef mRinging;                         // in a player's ears, near the middle of the cloud
    float mCorpseTime = 0;                          // since the body has come to rest
    bool mHasExpired = false;                       // the body is about to leave the world
};

struct HumanSenses { // what it perceives, and how it is perceived
    float mSightRange = 1, mDetectionRadius = 1;
    float mCosHalfView = 1;
    float mHearingThreshold = 0;
    float mLightLevel = 1;
    float mLightTime = -100, mSunTime = -100; // when these two were looked at last
    bool mIsSunlit = true;
    float mMotionLevel = -1;
    BFVector3 mLastAim; // of the last frame: who looks about is seen to move
    bool mIsAlert = false;
};
