#include "tools/makedata/heads/HeadSurface.h"

#include "common/code/core/BFPerlinNoise.h"
#include "tools/makedata/Hills.h"

#include <algorithm>
#include <cmath>

float GetGrain(const BFVector3& at)
{
    const BFPerlinNoise& noise = BFPerlinNoise::Get();
    return noise.PerlinNoise3D(at.x, at.y, at.z) +
           noise.PerlinNoise3D(2.1f * at.x, 2.1f * at.y, 2.1f * at.z) / 2;
}

float GetReach(const BFVector3& fromMiddle, const BFVector3& size)
{
    return std::hypot(fromMiddle.x / size.x, fromMiddle.y / size.y, fromMiddle.z / size.z);
}

float GetBorder(const std::array<float, 4>& heights, float x, float y)
{
    const float angle = std::abs(std::atan2(y, x + 0.01f)) / kBFPi;
    const float place = angle < 0.5f ? 4 * angle : 1 + 2 * angle; // two steps up to the ear, one to the nape
    const auto first = std::min(std::size_t(place), heights.size() - 2);
    return std::lerp(heights[first], heights[first + 1], GetStep(0, 1, place - float(first)));
}
