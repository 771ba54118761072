/*
 * Creates voices outside the channels and owns the effect slot that its low-frequency voices
 * share, so it has to outlive those voices.
 */
#pragma once

#include "platform/sound/DirectOutput.h"
#include "platform/sound/EffectSlot.h"

namespace snd {

class DirectVoices final : public DirectOutput {
public:
    explicit DirectVoices(int speakers);

    std::unique_ptr<PcmVoice> CreateVoice(int rate, int channels, bool lowFrequency) override;
    int GetSpeakers() const override;

private:
    int mSpeakers;
    EffectSlot mLowFrequency = EffectSlot(AL_EFFECT_DEDICATED_LOW_FREQUENCY_EFFECT);
};

} // namespace snd
