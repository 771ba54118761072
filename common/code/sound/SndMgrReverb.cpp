#include "common/code/framework/BFBaseOptions.h"
#include "common/code/sound/SndMgr.h"

namespace {

template <class T> struct Limit {
    T snd::Reverb::* field;
    T least, most;
};
constexpr Limit<float> kLimits[] = {
    {&snd::Reverb::size, 1, 100},
    {&snd::Reverb::diffusion, 0, 1},
    {&snd::Reverb::decay, 0.1f, 20},
    {&snd::Reverb::decayHFRatio, 0.1f, 2},
    {&snd::Reverb::decayLFRatio, 0.1f, 2},
    {&snd::Reverb::reflectionsDelay, 0, 0.3f},
    {&snd::Reverb::reverbDelay, 0, 0.1f},
    {&snd::Reverb::echoTime, 0.075f, 0.25f},
    {&snd::Reverb::echoDepth, 0, 1},
    {&snd::Reverb::modulationTime, 0.04f, 4},
    {&snd::Reverb::modulationDepth, 0, 1},
    {&snd::Reverb::airAbsorptionHF, -5, 0},
    {&snd::Reverb::hfReference, 1000, 20000},
    {&snd::Reverb::lfReference, 20, 1000},
    {&snd::Reverb::roomRolloff, 0, 10},
    {&snd::Reverb::diffusion2, 0, 100},
    {&snd::Reverb::density, 0, 100},
};
constexpr Limit<int> kLevelLimits[] = {
    {&snd::Reverb::room, -10000, 0},      {&snd::Reverb::roomHF, -10000, 0},
    {&snd::Reverb::roomLF, -10000, 0},    {&snd::Reverb::reflections, -10000, 1000},
    {&snd::Reverb::reverb, -10000, 2000},
};

// Moves a property towards that of another preset. Levels are whole numbers.
template <class T> void Mix(snd::Reverb& mix, const snd::Reverb& other, const Limit<T>& limit, float share)
{
    T& value = mix.*limit.field;
    value = T(float(value) + (float(other.*limit.field) - float(value)) * share);
}

template <class T> void Clamp(snd::Reverb& reverb, const Limit<T>& limit)
{
    reverb.*limit.field = std::clamp(reverb.*limit.field, limit.least, limit.most);
}

} // namespace

const ReverbPreset* SndMgr::GetReverbPreset(std::size_t index) const
{
    return index < mEvents.mPresets.GetSize() ? &mEvents.mPresets[std::uint32_t(index)] : nullptr;
}

snd::Reverb SndMgr::BlendReverb(const snd::Reverb& a, const snd::Reverb& b, float share)
{
    snd::Reverb mix = a;
    for (const Limit<float>& limit : kLimits) {
        Mix(mix, b, limit, share);
    }
    for (const Limit<int>& limit : kLevelLimits) {
        Mix(mix, b, limit, share);
    }
    return mix;
}

void SndMgr::SetReverbProperties(const snd::Reverb& reverb)
{
    mReverb = reverb; // applied when the user enables reverb
    if (!IsUp() || !SupportsEAX() || !mOptions->mAudio.mEaxEnabled) {
        return;
    }
    constexpr std::uint32_t kScaledWithSize = 127;
    snd::Reverb limited = reverb;
    for (const Limit<float>& limit : kLimits) {
        Clamp(limited, limit);
    }
    for (const Limit<int>& limit : kLevelLimits) {
        Clamp(limited, limit);
    }
    limited.environment = 0;
    limited.reflectionsPan = limited.reverbPan = {};
    limited.flags = kScaledWithSize;
    mDevice->SetReverb(limited);
}
