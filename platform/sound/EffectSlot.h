#pragma once

#include "platform/sound/OpenAL.h"
#include "platform/sound/SoundReverb.h"

namespace snd {

// An effect of the mixer that sources send their sound to.
class EffectSlot {
public:
    explicit EffectSlot(ALenum type);
    ~EffectSlot();
    EffectSlot(const EffectSlot&) = delete;
    EffectSlot& operator=(const EffectSlot&) = delete;

    bool SetReverb(const Reverb& reverb); // only for a slot of type AL_EFFECT_EAXREVERB; silent until then
    void Activate();                      // a change of the effect is heard only after this

    // What a source gives directly and what it sends here; null for a slot: nothing is sent.
    static void Connect(ALuint source, const EffectSlot* slot, const ChannelReverb& losses);

private:
    ALuint mEffect = 0;
    ALuint mSlot = 0;
};

} // namespace snd
