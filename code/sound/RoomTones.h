#pragma once

#include "common/code/core/BFString.h"
#include "common/code/sound/SndStream.h"

#include <array>

struct SoundMix;

// The steady background sound of a zone, such as wind or the hum of a hall. Two are mixed between zones.
class RoomTones {
public:
    void Update(const SoundMix& mix);
    void Clear();

private:
    struct Tone {
        BFString name;
        SndStreamRef stream;
    };
    void Play(Tone& tone, const BFString& name, float level);

    std::array<Tone, 2> mTones;
    bool mIsOutside = true; // outside all zones
};
