#pragma once

#include "platform/sound/OpenAL.h"

#include <array>
#include <atomic>
#include <memory>
#include <span>

namespace snd {

constexpr int kMixRate = 44100;

// OpenAL as a mixer that hands out blocks on request and never sees the hardware, so a test hears what a
// player hears. One at a time: OpenAL's calls go to whichever mixer is current in the whole process.
class Mixer {
public:
    // For 1, 2, 4, 6 or 8 speakers. The limiter keeps loud scenes below full scale. Null on failure.
    static std::unique_ptr<Mixer> Open(int speakers, bool limiter);
    ~Mixer();

    // For as many speakers, or headphones, which are two. Nobody may render meanwhile.
    void SetSpeakers(int speakers, bool areHeadphones);
    void Render(std::span<float> block); // any thread
    int GetSpeakers() const { return mSpeakers; }
    float GetCpuPercent() const { return mCpuPercent; }

private:
    Mixer() = default;
    std::array<ALCint, 13> GetAttributes(bool areHeadphones) const;

    ALCdevice* mDevice = nullptr;
    ALCcontext* mContext = nullptr;
    int mSpeakers = 0;
    bool mHasLimiter = false;
    std::atomic<float> mCpuPercent = 0;
};

} // namespace snd
