/*
 * Runs OpenAL on a loopback device, which plays nothing itself: Render mixes the next block into
 * the caller's floats. Open makes its context the current one, and the sources and effects of the
 * other classes live in it, so the mixer must be opened before them and destroyed after them.
 */
#include "platform/sound/Mixer.h"

#include <chrono>
#include <cstdlib>

namespace snd {

namespace {

ALCint GetFormat(int speakers)
{
    switch (speakers) {
    case 1:
        return ALC_MONO_SOFT;
    case 4:
        return ALC_QUAD_SOFT;
    case 6:
        return ALC_5POINT1_SOFT;
    case 8:
        return ALC_7POINT1_SOFT;
    default:
        return ALC_STEREO_SOFT;
    }
}

} // namespace

std::unique_ptr<Mixer> Mixer::Open(int speakers, bool limiter)
{
    // Set before OpenAL's first call, which would otherwise look for sound servers and start their threads.
    setenv("ALSOFT_DRIVERS", "null", 1);
    // The current context belongs to the whole process, so a second mixer would take it from the
    // first.
    if (alcGetCurrentContext()) {
        return nullptr;
    }
    std::unique_ptr<Mixer> mixer(new Mixer);
    mixer->mSpeakers = speakers;
    mixer->mHasLimiter = limiter;
    mixer->mDevice = alcLoopbackOpenDeviceSOFT(nullptr);
    mixer->mContext =
        mixer->mDevice ? alcCreateContext(mixer->mDevice, mixer->GetAttributes(false).data()) : nullptr;
    // Making a null context current succeeds, so the context is checked too. On failure the
    // destructor frees what was opened.
    if (!alcMakeContextCurrent(mixer->mContext) || !mixer->mContext) {
        return nullptr;
    }
    alDistanceModel(AL_INVERSE_DISTANCE_CLAMPED);
    return mixer;
}

Mixer::~Mixer()
{
    if (mContext) {
        // A context should no longer be current when it is destroyed, and the device can only be
        // closed after its contexts.
        alcMakeContextCurrent(nullptr);
        alcDestroyContext(mContext);
    }
    if (mDevice) {
        alcCloseDevice(mDevice);
    }
}

// Six pairs of name and value, ended by 0. The one auxiliary send is the one EffectSlot::Connect
// uses.
std::array<ALCint, 13> Mixer::GetAttributes(bool areHeadphones) const
{
    return {ALC_FORMAT_CHANNELS_SOFT,
            GetFormat(mSpeakers),
            ALC_FORMAT_TYPE_SOFT,
            ALC_FLOAT_SOFT,
            ALC_FREQUENCY,
            kMixRate,
            ALC_MAX_AUXILIARY_SENDS,
            1,
            ALC_HRTF_SOFT, // binaural sound for headphones
            areHeadphones,
            ALC_OUTPUT_LIMITER_SOFT,
            mHasLimiter,
            0};
}

void Mixer::SetSpeakers(int speakers, bool areHeadphones)
{
    // Render divides by this count, so later blocks must hold the new number of samples per frame.
    mSpeakers = speakers;
    alcResetDeviceSOFT(mDevice, GetAttributes(areHeadphones).data());
}

void Mixer::Render(std::span<float> block)
{
    using namespace std::chrono;
    const auto start = steady_clock::now();
    const std::size_t frames = block.size() / std::size_t(mSpeakers);
    alcRenderSamplesSOFT(mDevice, block.data(), ALCsizei(frames));
    if (frames > 0) {
        const float spent = duration<float>(steady_clock::now() - start).count();
        // Compares the time spent with the time the block lasts: 1 ms for a block of 10 ms is 10
        // percent.
        const float percent = 100 * spent * kMixRate / float(frames);
        // From 10 percent, a single block at 50 raises the figure only to 12.
        mCpuPercent = mCpuPercent * 0.95f + percent * 0.05f; // smooths out single slow blocks
    }
}

} // namespace snd
