/*
 * Gives callers voices that queue their samples on an OpenAL source of their own, with no channel
 * involved. A voice holds samples until Start; after that each Write also starts the source again
 * if needed. Low-frequency voices send to the one effect slot that DirectVoices owns, so they must
 * be destroyed before it.
 */
#include "platform/sound/DirectVoices.h"

#include "platform/sound/Source.h"

#include <algorithm>

namespace snd {

namespace {

class Voice final : public PcmVoice {
public:
    Voice(int rate, int channels, const EffectSlot* lowFrequency) : mRate(rate), mChannels(channels)
    {
        alSourcei(mSource.GetID(), AL_SOURCE_RELATIVE, AL_TRUE);
        alSourcei(mSource.GetID(), AL_DIRECT_CHANNELS_SOFT, channels == 2);
        if (lowFrequency) {
            EffectSlot::Connect(mSource.GetID(), lowFrequency, {.direct = -10000}); // only through the slot
        }
    }

    void Write(std::span<const std::int16_t> samples) override
    {
        mSource.CountQueued(); // frees pieces that have been played
        mSource.Queue(samples, mChannels, mRate);
        // A source stops when its queue runs dry, so new samples alone wouldn't be heard.
        if (mStarted) {
            mSource.Play();
        }
    }

    void SetGain(float gain) override { alSourcef(mSource.GetID(), AL_GAIN, std::max(gain, 0.0f)); }

    void Start() override
    {
        mStarted = true;
        mSource.Play();
    }

    void Stop() override
    {
        mStarted = false;
        mSource.Clear();
    }

    bool IsPlaying() const override { return mSource.IsPlaying(); }

private:
    Source mSource;
    int mRate;
    int mChannels;
    bool mStarted = false;
};

} // namespace

DirectVoices::DirectVoices(int speakers) : mSpeakers(speakers)
{
    // Once is enough, because this effect's settings are never changed here.
    mLowFrequency.Activate();
}

std::unique_ptr<PcmVoice> DirectVoices::CreateVoice(int rate, int channels, bool lowFrequency)
{
    return std::make_unique<Voice>(rate, channels, lowFrequency ? &mLowFrequency : nullptr);
}

int DirectVoices::GetSpeakers() const
{
    // Turns a speaker count into the codes of DirectOutput: 8 speakers give 7, while 2 and
    // unlisted counts give 4, stereo.
    switch (mSpeakers) {
    case 1:
        return 2;
    case 4:
        return 3;
    case 6:
        return 6;
    case 8:
        return 7;
    default:
        return 4;
    }
}

} // namespace snd
