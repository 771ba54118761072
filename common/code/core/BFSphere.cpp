#include "common/code/core/BFSphere.h"

// Ritter's method: start from the most distant pair of extremes, then grow towards every point outside.
void BFSphere::SetFromPoints(const BFVector3* points, std::size_t count, std::size_t stride)
{
    *this = {};
    if (!points || count == 0) {
        return;
    }
    const auto point = [bytes = reinterpret_cast<const std::byte*>(points), stride](std::size_t i) {
        return *reinterpret_cast<const BFVector3*>(bytes + i * stride);
    };
    struct Extremes {
        float BFVector3::* axis;
        BFVector3 low, high;
    };
    const BFVector3 first = point(0);
    Extremes extremes[] = {
        {&BFVector3::x, first, first}, {&BFVector3::y, first, first}, {&BFVector3::z, first, first}};
    for (std::size_t i = 1; i < count; ++i) {
        const BFVector3 p = point(i);
        for (auto& [axis, low, high] : extremes) {
            if (p.*axis < low.*axis) {
                low = p;
            }
            if (p.*axis > high.*axis) {
                high = p;
            }
        }
    }
    const Extremes& widest = *std::ranges::max_element(
        extremes, {}, [](const Extremes& e) { return BFVector3::DistanceSquared(e.low, e.high); });
    center = (widest.low + widest.high) * 0.5f;
    radius = BFVector3::Distance(center, widest.high);

    for (std::size_t i = 0; i < count; ++i) {
        const BFVector3 p = point(i);
        const float distance = BFVector3::Distance(center, p);
        if (distance > radius) {
            radius = (radius + distance) / 2;
            center = (center * radius + p * (distance - radius)) / distance;
        }
    }
}

BFSphere BFSphere::Merge(const BFSphere& a, const BFSphere& b)
{
    const float squared = BFVector3::DistanceSquared(a.center, b.center);
    const float difference = b.radius - a.radius;
    if (difference * difference >= squared) {
        return difference >= 0 ? b : a; // one contains the other
    }
    const float distance = FastSqrt(squared);
    return {b.center + (a.center - b.center) * ((distance - difference) / (2 * distance)),
            (a.radius + b.radius + distance) / 2};
}
