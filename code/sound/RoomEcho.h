#pragma once

#include "platform/sound/SoundReverb.h"

#include <string_view>

struct SoundMix;
struct SoundZone;

// How the place where the player stands echoes. It goes over into that of the next one.
class RoomEcho {
public:
    void Update(const SoundMix& mix, float seconds);
    void Clear();

private:
    bool HasPresets(const SoundMix& mix); // tells of a fault once

    snd::Reverb mFrom, mNow;
    float mFade = 1;                  // from the first to that of the place; 1: done
    const SoundZone* mZone = nullptr; // where he was last
    std::string_view mFault;
};
