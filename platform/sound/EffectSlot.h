#pragma once

#include "platform/sound/OpenAL.h"
#include "platform/sound/SoundReverb.h"

namespace snd {

// An effect of the mixer, to which sources send their sound. Silent until SetReverb or Activate.
class EffectSlot {
public:
    explicit EffectSlot(ALenum type);
    ~EffectSlot();
    EffectSlot(const EffectSlot&) = delete;
    EffectSlot& operator=(const EffectSlot&) = delete;

    bool SetReverb(const Reverb& reverb); // only for a slot of type AL_EFFECT_EAXREVERB
    void Activate();                      // makes changes to the effect audible

    // Sets how much of a source is heard directly and how much goes to the slot. Null: nothing is sent.
    static void Connect(ALuint source, const EffectSlot* slot, const ChannelReverb& losses);

private:
    ALuint mEffect = 0;
    ALuint mSlot = 0;
};

} // namespace snd
