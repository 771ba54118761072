#pragma once

#include "common/code/core/records/DataRecord.h"

#include <vector>

// Sounds as assets/sample-src/sounds.xml describes them.

struct SoundLayer : DataRecord<SoundLayer> {
    static const Form<SoundLayer> kForm;
    enum class Wave : std::uint32_t { Sine, Triangle, Noise };

    Wave mWave = Wave::Sine;
    float mPitch = 440, mPitchEnd = 0; // 0: the pitch stays
    float mDetune = 0;
    float mLowPass = 0; // 0: lets everything through
    float mLevel = 0.5f;
    float mAttack = 0.001f, mHold = 0, mDecay = 0.1f;
    float mStart = 0;
    BFString mNotes;
};
template <> inline constexpr Vocabulary kVocabulary<SoundLayer::Wave> = {{"sine", "triangle", "noise"}};

struct SoundRecipe : DataRecord<SoundRecipe> {
    static const Form<SoundRecipe> kForm;

    float mLength = 0; // in seconds, or in beats of so many seconds
    float mBeats = 0, mBeat = 0.5f;
    float mEcho = 0, mEchoBeats = 1;
    bool mLoop = false;
    std::vector<SoundLayer> mLayers;
};

std::vector<std::int16_t> Synthesize(const SoundRecipe& recipe, int rate, int channels);
