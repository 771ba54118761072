#pragma once

#include "common/code/core/BFVector3.h"

#include <cstdint>

// A request to play a motion. Times are in frames, 60 a second.
struct MotionBlendRequest {
    static constexpr float kNoStop = -1;

    float stopFrame = kNoStop; // the motion stops here and holds its pose
    float blendFrames = 0;     // length of the blend from the previous motion
    float startFrame = 0;
    float speed = 1;
    BFVector3 axisOverride;    // fixed position of the root bone on the axes of the mask
    std::uint8_t axisMask = 0; // a bit each for x, y and z
    std::uint8_t layer = 0;
    std::uint8_t priority = 0;
    std::uint8_t loopCount = 0;
    bool loops = false;
    bool countsLoops = false;
    bool isImmediate = false; // false: waits for the current motion to end
    bool isForward = true;
    bool syncsPhase = false; // starts at the phase of the motion already playing
    bool movesRoot = true;   // the root bone's movement also moves the person
    bool updatesInPlace = false;

    static MotionBlendRequest Build(std::uint8_t layer, bool loops, bool isImmediate, float blendFrames)
    {
        return {.blendFrames = blendFrames, .layer = layer, .loops = loops, .isImmediate = isImmediate};
    }
};
