#include "tools/makedata/sounds/Speech.h"

#include "tools/makedata/sounds/Filter.h"

#include <espeak-ng/speak_lib.h>
#include <span>

namespace {

constexpr float kRate = kSpeechRate;

int AddBlock(short* samples, int count, espeak_EVENT* events)
{
    if (samples) {
        auto& spoken = *static_cast<std::vector<float>*>(events->user_data);
        std::transform(samples, samples + count, std::back_inserter(spoken),
                       [](short sample) { return float(sample) / 32768; });
    }
    return 0; // continue
}

std::vector<float> RunEspeak(const SpeechVoice& voice, std::string_view text)
{
    static const int rate =
        espeak_Initialize(AUDIO_OUTPUT_SYNCHRONOUS, 0, nullptr, espeakINITIALIZE_DONT_EXIT);
    std::vector<float> spoken;
    if (rate == kSpeechRate && espeak_SetVoiceByName(voice.mEspeak.GetText()) == EE_OK) {
        espeak_SetSynthCallback(AddBlock);
        espeak_SetParameter(espeakRATE, voice.mSpeed, 0);
        espeak_SetParameter(espeakPITCH, voice.mPitch, 0);
        const std::string line(text);
        espeak_Synth(line.c_str(), line.size() + 1, 0, POS_CHARACTER, 0, espeakCHARS_UTF8, nullptr, &spoken);
    }
    return spoken;
}

void Trim(std::vector<float>& voice) // removes silence at both ends and normalises the volume
{
    const auto isHeard = [](float value) { return std::abs(value) > 0.02f; };
    voice.erase(std::find_if(voice.rbegin(), voice.rend(), isHeard).base(), voice.end());
    voice.erase(voice.begin(), std::ranges::find_if(voice, isHeard));
    float loudest = 0.01f;
    for (const float value : voice) {
        loudest = std::max(loudest, std::abs(value));
    }
    std::ranges::transform(voice, voice.begin(), [=](float value) { return 0.9f * value / loudest; });
}

// Radio effect: a narrow, overdriven band between the click of the transmit key and the hiss on its release.
void SendByRadio(std::vector<float>& voice)
{
    Chance chance(int(voice.size()));
    std::vector<float> click(std::size_t(0.03f * kRate)), hiss(std::size_t(0.12f * kRate));
    std::ranges::generate(click, [&] { return chance(-0.25f, 0.25f); });
    std::ranges::generate(hiss, [&] { return chance(-0.3f, 0.3f); });
    voice.insert(voice.begin(), click.begin(), click.end());
    voice.insert(voice.end(), hiss.begin(), hiss.end());
    PassFilter low1(kRate, 3000), low2(kRate, 3000), high1(kRate, 420), high2(kRate, 420);
    for (float& value : voice) {
        value = 0.6f * std::tanh(5 * high2(high1(value).high).high) + chance(-0.012f, 0.012f);
        value = low2(low1(value).low).low;
    }
}

void Shout(std::vector<float>& voice) // sounds like a shout across a yard
{
    BandFilter bright(kRate, 0.8f);
    PassFilter high(kRate, 200);
    for (float& value : voice) {
        value = high(value).high;
        value = 0.8f * std::tanh(2.2f * (value + 0.5f * bright(value, 2300)));
    }
    const auto delay = std::size_t(0.11f * kRate);
    voice.resize(voice.size() + 3 * delay);
    for (std::size_t i = delay; i < voice.size(); ++i) {
        voice[i] += 0.22f * voice[i - delay];
    }
}

} // namespace

constinit const Form<SpeechVoice> SpeechVoice::kForm = {
    .fields{
        {"name", Into<&SpeechVoice::mName>},
        {"espeak", Into<&SpeechVoice::mEspeak>},
        {"speed", Into<&SpeechVoice::mSpeed>},
        {"pitch", Into<&SpeechVoice::mPitch>},
        {"radio", Into<&SpeechVoice::mRadio>},
        {"shout", Into<&SpeechVoice::mShout>},
    },
};

std::vector<std::int16_t> Speak(const SpeechVoice& voice, std::string_view text)
{
    std::vector<float> spoken = RunEspeak(voice, text);
    if (spoken.empty()) {
        return {};
    }
    Trim(spoken);
    if (voice.mRadio) {
        SendByRadio(spoken);
    }
    if (voice.mShout) {
        Shout(spoken);
    }
    std::vector<std::int16_t> samples;
    std::ranges::transform(spoken, std::back_inserter(samples),
                           [](float value) { return ToSample(0.85f * value); });
    return samples;
}

std::string GetLipSync(const std::vector<std::int16_t>& speech)
{
    constexpr int kOpen = 0x70, kNarrow = 0x50, kSilent = 0x30; // chosen by the number of zero crossings
    constexpr std::size_t kStep = kSpeechRate / 10;
    std::string keys;
    for (std::size_t at = 0; at < speech.size(); at += kStep) {
        const auto piece = std::span(speech).subspan(at, std::min(kStep, speech.size() - at));
        int loudest = 0, changes = 0;
        for (std::size_t i = 1; i < piece.size(); ++i) {
            loudest = std::max(loudest, std::abs(int(piece[i])));
            changes += (piece[i] < 0) != (piece[i - 1] < 0);
        }
        const int level = std::min(100, loudest * 120 / 32768);
        char pair[8];
        std::snprintf(pair, sizeof(pair), "%02x%02x",
                      level < 10      ? kSilent
                      : changes > 260 ? kNarrow
                                      : kOpen,
                      unsigned(level));
        keys += pair;
    }
    return keys;
}
