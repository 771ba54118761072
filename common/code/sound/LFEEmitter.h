#pragma once

#include "platform/sound/DirectOutput.h"

// The rumble of a big explosion, for the low-frequency speaker alone.
class LFEEmitter {
public:
    void SetSoundEvent(std::int32_t id) { mEventID = id; }
    void PlayDirect(); // once
    bool IsPlaying() const { return mSound && mSound->IsPlaying(); }
    void Reset();

private:
    void CreateDSBuffer();

    std::int32_t mEventID = -1;
    std::unique_ptr<snd::PcmVoice> mSound;
};
