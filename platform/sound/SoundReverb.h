#pragma once

#include "common/code/core/BFVector3.h"

#include <cstdint>

namespace snd {

// Reverb of a room. Levels are in hundredths of a decibel, times in seconds. The default is no reverb.
struct Reverb {
    int environment = 0;
    float size = 7.5f;
    float diffusion = 1;
    int room = -10000;
    int roomHF = -10000;
    int roomLF = 0;
    float decay = 1;
    float decayHFRatio = 1;
    float decayLFRatio = 1;
    int reflections = -2602;
    float reflectionsDelay = 0.007f;
    BFVector3 reflectionsPan = {};
    int reverb = 200;
    float reverbDelay = 0.011f;
    BFVector3 reverbPan = {};
    float echoTime = 0.25f;
    float echoDepth = 0;
    float modulationTime = 0.25f;
    float modulationDepth = 0;
    float airAbsorptionHF = -5;
    float hfReference = 5000;
    float lfReference = 250;
    float roomRolloff = 0;
    float diffusion2 = 0;
    float density = 0;
    std::uint32_t flags = 0x33F;
    bool operator==(const Reverb&) const = default;
};

// Obstacles between a sound and the listener, in the units of Reverb. The default is none.
struct ChannelReverb {
    int direct = 0;
    int directHF = 0;
    int room = 0;
    int roomHF = 0;
    int obstruction = 0;
    float obstructionLFRatio = 0;
    int occlusion = 0;
    float occlusionLFRatio = 0.25f;
    float occlusionRoomRatio = 1.5f;
    float occlusionDirectRatio = 1;
    int exclusion = 0;
    float exclusionLFRatio = 1;
    int outsideVolumeHF = 0;
    float doppler = 0;
    float rolloff = 0;
    float roomRolloff = 0;
    float airAbsorption = 1;
    std::uint32_t flags = 7;
};

} // namespace snd
