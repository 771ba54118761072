#pragma once

#include "platform/sound/BankFile.h"
#include "platform/sound/SoundDevice.h"

#include <map>

namespace snd {

class MixerDevice;

// A bank whose samples are in memory.
class SampleBank final : public Bank {
public:
    SampleBank(MixerDevice& device, std::shared_ptr<const BankFile> file, bool flat)
        : mDevice(device), mFile(std::move(file)), mFlat(flat)
    {
    }
    ~SampleBank() override;

    bool Load(int index); // false when the file is no sound
    const Sample* GetSample(int index) const override;
    bool ReadPcm(int index, std::span<std::int16_t> to) override;

private:
    MixerDevice& mDevice;
    std::shared_ptr<const BankFile> mFile;
    bool mFlat;
    std::map<int, Sample> mSamples;
};

} // namespace snd
