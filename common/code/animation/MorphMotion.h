#pragma once

#include "common/code/animation/FloatCurve.h"
#include "common/code/animation/MorphTarget.h"

// The weight of a morph target over time.
class MorphCurve : public FloatCurve {
public:
    using FloatCurve::FloatCurve;

    // Adds the target to the vertices, weighted by the curve's value at that time and by the scale.
    void Apply(float time, const MorphTarget& target, std::span<MorphDelta> vertices, float scale) const;
};

// Animates the morph targets of a model, each with one curve.
struct MorphMotion {
    BFString name;
    std::uint16_t id = 0;
    bool hasRange = true; // the model takes its time range from the curves
    std::vector<MorphCurve> curves;

    // From the earliest key to the latest. Without keys, the first value is greater than the second.
    std::pair<float, float> ComputeTimeRange() const;

    bool ReadCurves(std::istream& in, std::uint32_t count);
};
