#pragma once

#include "common/code/core/records/DataRecord.h"

#include <vector>

// Sounds as assets/sample-src/sounds.xml describes them.

struct SoundLayer : DataRecord<SoundLayer> {
    static const Form<SoundLayer> kForm;
    enum class Wave : std::uint32_t { Sine, Triangle, Noise };

    Wave mWave = Wave::Sine;
    float mPitch = 440, mPitchEnd = 0; // 0: the pitch stays
    float mWidth = 0;                  // of noise: only a band round the pitch, so wide as a share of it
    float mDetune = 0;
    float mLowPass = 0, mHighPass = 0; // 0: lets everything through
    float mLevel = 0.5f;
    float mAttack = 0.001f, mHold = 0, mDecay = 0.1f;
    float mStart = 0;
    float mGrains = 0; // a second
    float mWander = 0; // in octaves, and as a share of the level
    BFString mPartials;
    BFString mNotes;
};
template <> inline constexpr Vocabulary kVocabulary<SoundLayer::Wave> = {{"sine", "triangle", "noise"}};

struct SoundRecipe : DataRecord<SoundRecipe> {
    static const Form<SoundRecipe> kForm;

    float mLength = 0; // in seconds, or in beats of so many seconds
    float mBeats = 0, mBeat = 0.5f;
    float mEcho = 0, mEchoBeats = 1;
    bool mLoop = false;
    std::int32_t mRepeat = 1; // the whole sound so often
    float mEvery = 0;         // seconds
    float mDrive = 0;         // how hard it is pressed against the limit; 0: not at all
    std::int32_t mTakes = 1;
    float mVary = 0.06f; // in octaves
    std::int32_t mRate = 44100;
    BFString mSay, mVoice; // in place of layers
    std::vector<SoundLayer> mLayers;
};

// Takes differ from each other; the first is as written.
std::vector<std::int16_t> Synthesize(const SoundRecipe& recipe, int rate, int channels, int take = 0);
