#include "platform/sound/SampleBank.h"

#include "platform/sound/MixerDevice.h"

#include <algorithm>

namespace snd {

SampleBank::~SampleBank()
{
    for (const auto& [index, sample] : mSamples) {
        mDevice.RemoveSample(sample);
    }
}

bool SampleBank::Load(int index)
{
    const std::unique_ptr<SampleDecoder> decoder = SampleDecoder::Open(*mFile, index);
    if (!decoder) {
        return false;
    }
    const int channels = mFlat ? decoder->GetChannels() : 1;
    const std::vector<std::int16_t> pcm = ReadWholeSample(*decoder, !mFlat);
    const auto [place, isNew] = mSamples.try_emplace(index, int(pcm.size()) / channels, decoder->GetRate());
    if (isNew) { // a list may name a sample twice
        SampleBuffer buffer = {0, channels, mFlat};
        alGenBuffers(1, &buffer.id);
        alBufferData(buffer.id, channels == 1 ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16, pcm.data(),
                     ALsizei(pcm.size() * sizeof(pcm[0])), decoder->GetRate());
        mDevice.AddSample(place->second, buffer);
    }
    return true;
}

const Sample* SampleBank::GetSample(int index) const
{
    const auto found = mSamples.find(index);
    return found == mSamples.end() ? nullptr : &found->second;
}

bool SampleBank::ReadPcm(int index, std::span<std::int16_t> to)
{
    const std::unique_ptr<SampleDecoder> decoder = SampleDecoder::Open(*mFile, index);
    if (!decoder) {
        return false;
    }
    const std::vector<std::int16_t> pcm = ReadWholeSample(*decoder, true);
    std::copy_n(pcm.begin(), std::min(pcm.size(), to.size()), to.begin());
    return true;
}

} // namespace snd
