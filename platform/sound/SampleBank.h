#pragma once

#include "platform/sound/BankFile.h"
#include "platform/sound/SoundDevice.h"

#include <map>

namespace snd {

class MixerDevice;

// A bank with its samples in memory.
class SampleBank final : public Bank {
public:
    SampleBank(MixerDevice& device, std::shared_ptr<const BankFile> file, bool flat)
        : mDevice(device), mFile(std::move(file)), mFlat(flat)
    {
    }
    ~SampleBank() override;

    bool Load(int index); // false when the file isn't a sound
    const Sample* GetSample(int index) const override;
    std::span<const std::int16_t> GetPcm(int index) const override;

private:
    struct Loaded {
        Sample sample;
        std::vector<std::int16_t> pcm; // not in flat banks; the mixer's own copy can't be read back
    };

    MixerDevice& mDevice;
    std::shared_ptr<const BankFile> mFile;
    bool mFlat;
    std::map<int, Loaded> mSamples;
};

} // namespace snd
