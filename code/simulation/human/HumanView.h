#pragma once

#include "common/code/core/BFVector3.h"
#include "common/code/sound/SndEmitterRef.h"

#include <cstdint>

class BFSimRoom;

// Where a person wants to look, before his hands shake.
struct HumanView {
    float mYaw = 0, mPitch = 0;
    float mZoom = 1; // how much larger things are
    bool mIsZoomed = false, mIsScoped = false;
    bool mHoldsBreath = false;
    float mBreathTime = 0; // since when, or from when on again
    bool mIsFollowedByCamera = false;
    float mLean = 0; // how far the eyes have followed the head aside, 0 to 1
};

// Places of the body in the world, computed once a frame after it has moved.
struct HumanPoints {
    BFVector3 mEye; // from which it looks
    BFVector3 mHead, mChest, mPelvis;
    BFSimRoom* mEyeRoom = nullptr;
};

struct HumanVision { // devices before the eyes
    enum Mode : std::uint32_t { kNone, kNight, kSpecial, kCamera };

    std::uint32_t mMode = kNone;
    std::int32_t mCamera = -1; // the one that is watched
    float mChargeStart = 0, mCharge = 1;
    bool mIsRecharging = false, mWasSpecial = false;
    bool mHasChanged = false; // in this frame
    std::uint32_t mHeardMode = kNone;
    SndEmitterRef mSound; // of the device that is on
};
