#pragma once

#include "platform/sound/DirectOutput.h"

// Plays the rumble of a big explosion, only through the low-frequency speaker.
class LFEEmitter {
public:
    void SetSoundEvent(std::int32_t id) { mEventID = id; }
    void PlayDirect(); // doesn't loop
    bool IsPlaying() const { return mSound && mSound->IsPlaying(); }
    void Reset();

private:
    void CreateDSBuffer();

    std::int32_t mEventID = -1;
    std::unique_ptr<snd::PcmVoice> mSound;
};
