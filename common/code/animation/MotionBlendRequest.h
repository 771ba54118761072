#pragma once

#include "common/code/core/BFVector3.h"

#include <cstdint>

// A wish to play a motion. Times are frames, 60 a second.
struct MotionBlendRequest {
    static constexpr float kNoStop = -1;

    float stopFrame = kNoStop; // where it stops and stays
    float blendFrames = 0;     // in which it takes over from what played before
    float startFrame = 0;
    float speed = 1;
    BFVector3 axisOverride;    // where the first bone is on the axes of the mask, whatever the motion says
    std::uint8_t axisMask = 0; // a bit each for x, y and z
    std::uint8_t layer = 0;
    std::uint8_t priority = 0;
    std::uint8_t loopCount = 0;
    bool loops = false;
    bool countsLoops = false;
    bool isImmediate = false; // else it waits for the end of what plays
    bool isForward = true;
    bool syncsPhase = false; // it starts as far on as what plays already
    bool movesRoot = true;   // and so the person
    bool updatesInPlace = false;

    static MotionBlendRequest Build(std::uint8_t layer, bool loops, bool isImmediate, float blendFrames)
    {
        return {.blendFrames = blendFrames, .layer = layer, .loops = loops, .isImmediate = isImmediate};
    }
};
