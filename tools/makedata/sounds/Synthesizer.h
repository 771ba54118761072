#pragma once

#include "common/code/core/records/DataRecord.h"

#include <vector>

// Sounds as assets/sample-src/sounds.xml describes them.

struct SoundLayer : DataRecord<SoundLayer> {
    static const Form<SoundLayer> kForm;
    enum class Wave : std::uint32_t { Sine, Triangle, Noise };

    Wave mWave = Wave::Sine;
    float mPitch = 440, mPitchEnd = 0; // 0: the pitch stays
    float mWidth = 0;                  // bandwidth of noise, as a fraction of the pitch; 0: unfiltered
    float mDetune = 0;
    float mLowPass = 0, mHighPass = 0; // 0: no filter
    float mLevel = 0.5f;
    float mAttack = 0.001f, mHold = 0, mDecay = 0.1f;
    float mStart = 0;
    float mGrains = 0; // per second
    float mWander = 0; // slow drift, in octaves and as a fraction of the level
    BFString mPartials;
    BFString mNotes;
};
template <> inline constexpr Vocabulary kVocabulary<SoundLayer::Wave> = {{"sine", "triangle", "noise"}};

struct SoundRecipe : DataRecord<SoundRecipe> {
    static const Form<SoundRecipe> kForm;

    float mLength = 0; // in seconds; mBeats beats of mBeat seconds are added
    float mBeats = 0, mBeat = 0.5f;
    float mEcho = 0, mEchoBeats = 1;
    bool mLoop = false;
    std::int32_t mRepeat = 1; // how often the sound plays
    float mEvery = 0;         // seconds between repeats
    float mDrive = 0;         // gain before soft clipping; 0: no clipping
    std::int32_t mTakes = 1;
    float mVary = 0.06f; // how much the pitch of further takes varies, in octaves
    std::int32_t mRate = 44100;
    BFString mSay, mVoice; // speech, in place of layers
    std::vector<SoundLayer> mLayers;
};

// Takes vary at random, except for the first.
std::vector<std::int16_t> Synthesize(const SoundRecipe& recipe, int rate, int channels, int take = 0);
