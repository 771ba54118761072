/*
 * Turns a grey picture into a 256-entry brightness table. Measure builds a histogram and derives
 * target levels, Adapt moves the current levels towards them, and BuildCurve converts the current
 * levels. The targets stay until the next Measure, so Adapt can run several times per measurement.
 */
#include "common/code/effects/passes/DynamicGamma.h"

#include <algorithm>
#include <cmath>

namespace {

// Moves the level towards the target while it is outside the tolerance. It must not overshoot, or the picture
// would flash after a long frame.
void Approach(float& level, float target, float tolerance, float step)
{
    if (std::abs(level - target) > tolerance) {
        level = std::clamp(target, level - step, level + step);
    }
}

} // namespace

void DynamicGamma::Measure(std::span<const std::uint32_t> greys)
{
    constexpr float kEnds = 0.01f; // share of pixels below black, and above white
    std::array<float, 256> shares{};
    for (const std::uint32_t pixel : greys) {
        shares[pixel & 0xFF] += 1 / float(greys.size());
    }
    mTargets = {0, 0, 0};
    float sum = 0;
    // The level becomes the grey at which the running sum reaches kEnds. If 0.5% of the pixels are
    // 0 and 2% are 10, it is 10 / 255.
    for (std::size_t i = 0; i < shares.size() && sum < kEnds; ++i) {
        sum += shares[i];
        mTargets.black = float(i) / 255;
    }
    sum = 0;
    for (std::size_t i = shares.size(); i-- > 0 && sum < kEnds;) {
        sum += shares[i];
        mTargets.white = float(i) / 255;
    }
    for (std::size_t i = 0; i < shares.size(); ++i) {
        mTargets.middle += shares[i] * float(i) / 255;
    }
    // A snap waits for a measurement made after the request, or Adapt would jump to the levels of
    // the old picture.
    mSnap = mSnap == kAsked ? kDue : mSnap;
}

void DynamicGamma::Adapt(float seconds, const Limits& limits)
{
    if (mSnap == kDue) {
        mLevels = mTargets;
        mSnap = kNone;
    } else {
        const float step = seconds * 0.2f;
        // Approach would stop up to 0.02 above zero and leave dark greys crushed, so black sinks
        // freely here and is stopped at 0 below.
        if (mTargets.black == 0) {
            mLevels.black -= step;
        } else {
            Approach(mLevels.black, mTargets.black, 0.02f, step);
        }
        Approach(mLevels.white, mTargets.white, 0.02f, step);
        Approach(mLevels.middle, mTargets.middle, 0.05f, seconds * 0.07f);
    }
    mLevels.black = std::max(0.0f, std::min(mLevels.black, limits.mostBlack));
    mLevels.white = std::min(1.0f, std::max(mLevels.white, limits.leastWhite));
    // Comes last because it needs the limited black and white.
    mLevels.middle = std::min(std::max(mLevels.middle, mLevels.black), mLevels.white);
}

std::array<std::uint8_t, 256> DynamicGamma::BuildCurve(const Limits& limits) const
{
    const float range = mLevels.white - mLevels.black;
    // With levels 0, 0.5 and 1 and a limit of 0.25, the exponent is 1.125. If the range is empty,
    // each x takes one of the two constant branches below, so nothing is divided by it.
    const float exponent = range > 0 ? (mLevels.middle - mLevels.black) / range * limits.exponent + 1 : 1;
    std::array<std::uint8_t, 256> curve;
    for (std::size_t i = 0; i < curve.size(); ++i) {
        const float x = float(i) / 255;
        const float value = x <= mLevels.black   ? 0
                            : x >= mLevels.white ? 1
                                                 : std::pow((x - mLevels.black) / range, exponent);
        curve[i] = std::uint8_t(value * 255 + 0.5f);
    }
    return curve;
}
