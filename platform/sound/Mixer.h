#pragma once

#include "platform/sound/OpenAL.h"

#include <array>
#include <atomic>
#include <memory>
#include <span>

namespace snd {

constexpr int kMixRate = 44100;

// Uses OpenAL as a software mixer that renders blocks on request, without hardware, so a test hears what a
// player hears. Only one can exist at a time, because OpenAL's current context is global.
class Mixer {
public:
    // For 1, 2, 4, 6 or 8 speakers. The limiter keeps loud scenes below full scale. Null on failure.
    static std::unique_ptr<Mixer> Open(int speakers, bool limiter);
    ~Mixer();

    // Headphones count as two speakers. No thread may call Render at the same time.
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
