#pragma once

#include "common/code/sound/SndFade.h"
#include "platform/sound/SoundDevice.h"

class SndEmitter;
struct SoundEvent;

struct SndChannel { // a sample that plays; free without an event
    const SoundEvent* mEvent = nullptr;
    int mChannel = snd::kNoChannel;
    float mGain = 1;
    bool mHasEmitter = false; // which sees to the volume
    SndFade mFade = {};
    float mStopTime = 0; // of the game's clock; 0 for none
};

struct SndPlayOptions {
    bool in3D = false;
    int pan = -1; // 0 left to 255 right; -1 as the event says
    float fadeIn = 0;
    float gain = 1;
    const SndEmitter* emitter = nullptr;
};
