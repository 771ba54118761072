#pragma once

#include "common/code/core/BFVector3.h"
#include "common/code/sound/SndEmitterRef.h"

#include <cstdint>

class BFSimRoom;

// Where a person wants to look, before sway and stuns disturb the aim.
struct HumanView {
    float mYaw = 0, mPitch = 0;
    float mZoom = 1; // magnification
    bool mIsZoomed = false, mIsScoped = false;
    bool mHoldsBreath = false;
    float mBreathTime = 0; // when they began to hold their breath, or when they can do so again
    bool mIsFollowedByCamera = false;
    float mLean = 0; // how far the view follows the leaning head, 0 to 1
};

// World positions of parts of the body, updated once per frame after it has moved.
struct HumanPoints {
    BFVector3 mEye; // where the view and shots begin
    BFVector3 mHead, mChest, mPelvis;
    BFSimRoom* mEyeRoom = nullptr;
};

struct HumanVision { // vision devices
    enum Mode : std::uint32_t { kNone, kNight, kSpecial, kCamera };

    std::uint32_t mMode = kNone;
    std::int32_t mCamera = -1; // id of the security camera being watched
    float mChargeStart = 0, mCharge = 1;
    bool mIsRecharging = false, mWasSpecial = false;
    bool mHasChanged = false; // the mode has changed in this frame
    std::uint32_t mHeardMode = kNone;
    SndEmitterRef mSound; // plays while a device is active
};
