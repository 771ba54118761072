#pragma once

#include "common/code/core/BFVector3.h"
#include "common/code/sound/SndEmitterRef.h"

#include <cstdint>

// Effects of gas on a person, and what becomes of the body after death.
struct HumanHarm {
    enum Gas : std::uint8_t { kNoGas, kThinGas, kDazingGas, kDeadlyGas };

    std::uint8_t mGas = kNoGas;
    BFVector3 mGasSource;
    float mGasInnerRadius = 0, mGasOuterRadius = 0; // the gas thins out between them
    float mGasTime = 0;                             // seconds left
    float mDaze = 0;                                // caused by gas, 0 to 1
    SndEmitterRef mRinging;                         // players hear it near the centre of the cloud
    float mCorpseTime = 0;                          // seconds since the body came to rest
    bool mHasExpired = false;                       // the body is about to leave the world
};
