#pragma once

#include "common/code/core/records/DataRecord.h"

#include <vector>

struct SpeechVoice : DataRecord<SpeechVoice> { // a voice from assets/sample-src/sounds.xml
    static const Form<SpeechVoice> kForm;

    BFString mName;
    BFString mEspeak = "en-us"; // espeak-ng's voice, optionally with a variant: en-us+m3
    std::int32_t mSpeed = 170, mPitch = 50;
    bool mRadio = false, mShout = false;
};

constexpr int kSpeechRate = 22050;

// Uses espeak-ng; returns nothing if that fails.
std::vector<std::int16_t> Speak(const SpeechVoice& voice, std::string_view text);

// How the mouth moves: a shape and how far it is open, for each tenth of a second.
std::string GetLipSync(const std::vector<std::int16_t>& speech);
