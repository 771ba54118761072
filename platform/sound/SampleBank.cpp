/*
 * Decodes files of a bank into OpenAL buffers and registers them with the device. Flat banks keep
 * the file's channels and drop the PCM after the upload; others are reduced to mono and keep it
 * for GetPcm. The device must outlive the bank, whose destructor removes its samples there.
 */
#include "platform/sound/SampleBank.h"

#include "platform/sound/MixerDevice.h"

namespace snd {

SampleBank::~SampleBank()
{
    for (const auto& [index, loaded] : mSamples) {
        mDevice.RemoveSample(loaded.sample);
    }
}

bool SampleBank::Load(int index)
{
    const std::unique_ptr<SampleDecoder> decoder = SampleDecoder::Open(*mFile, index);
    if (!decoder) {
        return false;
    }
    // OpenAL gives a position only to mono buffers.
    const int channels = mFlat ? decoder->GetChannels() : 1;
    std::vector<std::int16_t> pcm = ReadWholeSample(*decoder, !mFlat);
    const Sample sample = {int(pcm.size()) / channels, decoder->GetRate()};
    const auto [place, isNew] = mSamples.try_emplace(index, sample, std::move(pcm));
    if (isNew) { // a list may name a sample twice
        SampleBuffer buffer = {0, channels, mFlat};
        alGenBuffers(1, &buffer.id);
        if (sample.frames > 0) {
            // Newer OpenAL Soft holds the last value until its block ends, which clicks. So silence is
            // appended, which loops leave out.
            std::vector<std::int16_t> data = place->second.pcm;
            data.resize(data.size() + std::size_t(channels));
            // The end is exclusive: 1000 stereo frames become 2002 values, and the loop from 0 to
            // 1000 omits the last two.
            const ALint loop[] = {0, sample.frames};
            alBufferData(buffer.id, channels == 1 ? AL_FORMAT_MONO16 : AL_FORMAT_STEREO16, data.data(),
                         ALsizei(data.size() * sizeof(data[0])), sample.rate);
            alBufferiv(buffer.id, AL_LOOP_POINTS_SOFT, loop);
        }
        // Must be the sample in the map, whose address stays the same as others are added, not the
        // local copy.
        mDevice.AddSample(place->second.sample, buffer);
        if (mFlat) {
            place->second.pcm = {};
        }
    }
    return true;
}

const Sample* SampleBank::GetSample(int index) const
{
    const auto found = mSamples.find(index);
    return found == mSamples.end() ? nullptr : &found->second.sample;
}

std::span<const std::int16_t> SampleBank::GetPcm(int index) const
{
    const auto found = mSamples.find(index);
    return found == mSamples.end() ? std::span<const std::int16_t>() : found->second.pcm;
}

} // namespace snd
