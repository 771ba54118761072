#pragma once

#include "common/code/animation/AnimationKey.h"

#include <limits>
#include <vector>

// How a node moves and turns. Either track may be empty; its keys are in the order of their times.
struct AnimationClip {
    float firstTime = std::numeric_limits<float>::max(), lastTime = -firstTime;
    std::vector<AnimationKey> positions, rotations;

    // At that time; the track must have keys. Remember the key that they found.
    BFVector3 EvaluatePosition(float time, std::uint32_t& found) const;
    BFQuaternion EvaluateRotation(float time, std::uint32_t& found) const;

    bool ReadBin(std::istream& in);
    void WriteBin(std::ostream& out) const;
};
