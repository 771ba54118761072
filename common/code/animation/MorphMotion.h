#pragma once

#include "common/code/animation/FloatCurve.h"
#include "common/code/animation/MorphTarget.h"

// How much of a morph target a model has.
class MorphCurve : public FloatCurve {
public:
    using FloatCurve::FloatCurve;

    // Adds as much of it as the curve says at that time.
    void Apply(float time, const MorphTarget& target, std::span<MorphDelta> vertices, float scale) const;
};

// Moves the morph targets of a model, each by one curve.
struct MorphMotion {
    BFString name;
    std::uint16_t id = 0;
    bool hasRange = true; // its model plays as long as the curves are
    std::vector<MorphCurve> curves;

    // From the first key of all to the last; inside out without keys.
    std::pair<float, float> ComputeTimeRange() const;

    bool ReadCurves(std::istream& in, std::uint32_t count);
};
