/*
 * Rotates texture coordinates about (0.5, 0.5), starting from the copy taken at construction in
 * each update, so that rounding errors don't add up.
 */
#include "common/code/scene/map/AnimatedDecalEffect.h"

#include "common/code/core/BFMath.h"
#include "common/code/scene/geometry/BFGeometry.h"

#include <algorithm>
#include <cmath>

AnimatedDecalEffect::AnimatedDecalEffect(BFGeometry& pattern)
    : mPattern(&pattern), mAtRest(pattern.Get<kTextureSets>()[0])
{
}

void AnimatedDecalEffect::Update(float turnsPerMinute, std::uint32_t now)
{
    constexpr float kMinute = 60000, kSlowest = 1e9f;
    // At -30 turns a minute the period is 2000 ms. A speed of 0 gives infinity, which the cap
    // makes convertible to an integer.
    const auto period = std::uint32_t(std::min(std::abs(kMinute / turnsPerMinute), kSlowest));
    const auto [sin, cos] = SinCos(period == 0 ? 0 : -2 * kBFPi * float(now % period) / float(period));
    for (std::uint32_t i = 0; i < mAtRest.size(); ++i) {
        const float u = mAtRest[i].x - 0.5f, v = mAtRest[i].y - 0.5f;
        mPattern->SetVertexUV(i, {u * cos - v * sin + 0.5f, u * sin + v * cos + 0.5f});
    }
    mPattern->MarkChanged(kTextureSets);
}
