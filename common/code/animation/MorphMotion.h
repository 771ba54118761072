#pragma once

#include "common/code/animation/FloatCurve.h"
#include "common/code/animation/MorphTarget.h"

// Adds as much of the target as the curve says at that time.
void ApplyMorphCurve(const FloatCurve& curve, float time, const MorphTarget& target,
                     std::span<MorphDelta> vertices, float scale);

// Moves the morph targets of a model, each by one curve.
struct MorphMotion {
    BFString name;
    std::uint16_t id = 0;
    bool hasRange = true; // its model plays as long as the curves are
    std::vector<FloatCurve> curves;

    // From the first key of all to the last; inside out without keys.
    std::pair<float, float> ComputeTimeRange() const;

    bool ReadCurves(std::istream& in, std::uint32_t count);
};
