#pragma once

#include "platform/sound/SoundReverb.h"

#include <string_view>

struct SoundMix;
struct SoundZone;

// The reverb of the sound zone where the player is. It fades when they enter another zone.
class RoomEcho {
public:
    void Update(const SoundMix& mix, float seconds);
    void Clear();

private:
    bool HasPresets(const SoundMix& mix); // logs a fault only once

    snd::Reverb mFrom, mNow;
    float mFade = 1;                  // progress from mFrom to the zone's reverb; 1: done
    const SoundZone* mZone = nullptr; // the listener's zone in the last update
    std::string_view mFault;
};
