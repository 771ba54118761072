#pragma once

#include "common/code/animation/AnimationKey.h"

#include <limits>
#include <vector>

// An animation of a node's position and rotation. Either track may be empty; its keys are sorted by time.
struct AnimationClip {
    float firstTime = std::numeric_limits<float>::max(), lastTime = -firstTime;
    std::vector<AnimationKey> positions, rotations;

    // The track must not be empty. Within its time range, found receives the index of the key.
    BFVector3 EvaluatePosition(float time, std::uint32_t& found) const;
    BFQuaternion EvaluateRotation(float time, std::uint32_t& found) const;

    bool ReadBin(std::istream& in);
    void WriteBin(std::ostream& out) const;
};
