#pragma once

#include "common/code/sound/SndFade.h"
#include "common/code/sound/SndSpeakers.h"
#include "platform/sound/SoundDevice.h"

class SndEmitter;
struct SoundEvent;

struct SndChannel { // a playing sample; free if it has no event
    const SoundEvent* mEvent = nullptr;
    int mChannel = snd::kNoChannel;
    float mLevel = 0; // in decibels
    float mGain = 1;
    bool mHasEmitter = false; // the emitter controls the volume
    std::int32_t mSpeaker = kNobody;
    SndFade mFade = {};
    float mStartTime = 0; // in system time
    float mStopTime = 0;  // in game time; 0 for none
};

struct SndPlayOptions {
    bool in3D = false;
    int pan = -1; // 0 left to 255 right; -1 in the middle
    float fadeIn = 0;
    float gain = 1;
    std::optional<float> level = {}; // in decibels; replaces the event's
    int recording = -1;              // -1: the event chooses one
    const SndEmitter* emitter = nullptr;
    std::int32_t speaker = kNobody; // the sound stops when they can't speak any more
};
