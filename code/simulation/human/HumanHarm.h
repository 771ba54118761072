#pragma once

#include "common/code/core/BFVector3.h"

#include <cstdint>

struct HumanHarm {
    enum Gas : std::uint8_t { kNoGas, kThinGas, kDazingGas, kDeadlyGas };

    std::uint8_t mGas = kNoGas;
    BFVector3 mGasSource;
    float mGasTime = 0;       // left
    float mCorpseTime = 0;    // since the body has come to rest
    bool mHasExpired = false; // the body is about to leave the world
};

struct HumanSenses { // what it perceives, and how it is perceived
    float mSightRange = 1, mDetectionRadius = 1;
    float mCosHalfView = 1;
    float mHearingThreshold = 0;
    float mLightLevel = 1;
    float mMotionLevel = -1;
    bool mIsAlert = false;
};

struct HumanVoice {
    std::int32_t mNumber = 1; // one of two or three of its sex
    bool mIsSpeaking = false, mIsLinked = false;
};
