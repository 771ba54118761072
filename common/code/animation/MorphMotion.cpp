#include "common/code/animation/MorphMotion.h"

#include "common/code/core/BFBinaryStream.h"

#include <algorithm>
#include <limits>

namespace {

constexpr std::uint32_t kSmallestCurve = 13; // kind, loop mode, target and number of keys

} // namespace

void MorphCurve::Apply(float time, const MorphTarget& target, std::span<MorphDelta> vertices,
                       float scale) const
{
    const std::optional<float> value = Evaluate(time);
    if (value && *value != 0) {
        target.Apply(vertices, *value * scale);
    }
}

std::pair<float, float> MorphMotion::ComputeTimeRange() const
{
    float first = std::numeric_limits<float>::max(), last = -first;
    for (const MorphCurve& curve : curves) {
        if (!curve.IsEmpty()) {
            first = std::min(first, curve.FirstKeyTime());
            last = std::max(last, curve.LastKeyTime());
        }
    }
    return {first, last};
}

bool MorphMotion::ReadCurves(std::istream& in, std::uint32_t count)
{
    if (CountBytesLeft(in) < std::uint64_t(count) * kSmallestCurve) {
        return false;
    }
    curves.resize(count);
    return std::ranges::all_of(curves, [&](MorphCurve& curve) { return curve.ReadBin(in); });
}
