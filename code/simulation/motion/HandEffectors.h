#pragma once

#include "common/code/core/BFVector3.h"

#include <array>
#include <cstddef>

class SkeletonInstance;

// Turns two joints, such as shoulder and elbow, until the end of the limb is at the target, or as near as it
// can be. The weight says how far it goes there.
void ReachWithLimb(SkeletonInstance& skeleton, std::size_t joint, const BFVector3& end,
                   const BFVector3& target, float weight);

// How much each hand follows what it reaches for: it takes a moment to get there and back.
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
