#pragma once

#include "common/code/core/BFVector3.h"

#include <array>
#include <cstddef>

class SkeletonInstance;

// Two-bone inverse kinematics: turns a joint and the next one, such as shoulder and elbow, until the end of
// the limb is at the target or as near as possible. The weight, from 0 to 1, scales the movement.
void ReachWithLimb(SkeletonInstance& skeleton, std::size_t joint, const BFVector3& end,
                   const BFVector3& target, float weight);

// Blends each hand's reach for its target in and out over a short time.
class HandEffectors {
public:
    enum Hand { kLeft, kRight };

    void SetEffector(Hand hand, bool on) { mAreOn[hand] = on; }
    void Advance(float seconds);
    float GetWeight(Hand hand) const { return mWeights[hand]; }
    void Reset() { *this = {}; }

private:
    std::array<bool, 2> mAreOn{};
    std::array<float, 2> mWeights{};
};
