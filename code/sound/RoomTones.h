#pragma once

#include "common/code/core/BFString.h"
#include "common/code/sound/SndStream.h"

#include <array>

struct SoundMix;

// The steady background of a place: wind, the hum of a hall. Between two zones both are heard.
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
    bool mIsOutside = true; // of all zones
};
