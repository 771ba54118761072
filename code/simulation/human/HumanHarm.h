#pragma once

#include "common/code/core/BFVector3.h"
#include "common/code/sound/SndEmitterRef.h"

#include <cstdint>

// What a person suffers from, besides his wounds.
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
