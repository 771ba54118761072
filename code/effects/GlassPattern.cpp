#include "code/effects/GlassPattern.h"

#include "common/code/core/BFRandom.h"

#include <algorithm>
#include <cmath>

namespace {

struct Ray {
    BFVector2 end;            // where the ray meets the frame
    std::vector<float> rings; // fractions of the way; the last one is 1
    int firstShard = 0;
};

float GetLength(const BFVector2& v)
{
    return std::hypot(v.x, v.y);
}

BFVector2 Mix(const BFVector2& a, const BFVector2& b, float part)
{
    return a + part * (b - a);
}

// A hit outside the pane breaks it from the middle.
BFVector2 GetStart(std::span<const BFVector2> outline, const BFVector2& hit)
{
    BFVector2 middle;
    bool isLeft = false, isRight = false;
    for (std::size_t i = 0; i < outline.size(); ++i) {
        const BFVector2 &from = outline[i], &to = outline[(i + 1) % outline.size()];
        const float side = (to - from).Cross(hit - from);
        isLeft |= side > 0;
        isRight |= side < 0;
        middle = middle + 1 / float(outline.size()) * from;
    }
    return isLeft && isRight ? middle : hit;
}

std::vector<Ray> CastRays(std::span<const BFVector2> outline, float step, BFRandom& random)
{
    constexpr float kSame = 1e-4f;
    std::vector<Ray> rays;
    for (std::size_t i = 0; i < outline.size(); ++i) {
        const BFVector2 &from = outline[i], &to = outline[(i + 1) % outline.size()];
        const float length = GetLength(to - from);
        for (float way = random.GetFloatInRange(step / 2, step); way < length - kSame;
             way += random.GetFloatInRange(step / 2, step)) {
            rays.push_back({Mix(from, to, way / length), {}});
        }
        rays.push_back({to, {}});
    }
    return rays;
}

// The rings grow wider towards the frame.
std::vector<float> CutRings(float length, float first, BFRandom& random)
{
    constexpr float kGrowth = 0.4f, kVariation = 1.1f;
    const float start = random.GetFloatInRange(first / 2, first);
    std::vector<float> rings;
    for (float way = start; way < length;
         way += random.GetFloatInRange(start, kVariation * start) * (1 + kGrowth * float(rings.size()))) {
        rings.push_back(way / length);
    }
    rings.push_back(1);
    return rings;
}

} // namespace

BFVector2 GlassPattern::Shard::GetCentre() const
{
    return 0.25f * (corners[0] + corners[1] + corners[2] + corners[3]);
}

float GlassPattern::Shard::GetArea() const
{
    return std::abs((corners[2] - corners[0]).Cross(corners[3] - corners[1])) / 2;
}

GlassPattern::GlassPattern(std::span<const BFVector2> outline, const BFVector2& blow, float size,
                           BFRandom& random)
{
    const BFVector2 hit = GetStart(outline, blow);
    constexpr float kEdgeStep = 0.3f, kFirstRing = 0.4f, kSplinterChance = 0.85f;
    std::vector<Ray> rays = CastRays(outline, kEdgeStep * size, random);
    for (std::size_t i = 0; i < rays.size(); ++i) {
        Ray& ray = rays[i];
        const Ray& last = rays[(i + rays.size() - 1) % rays.size()];
        const float length = std::min(GetLength(ray.end - hit), GetLength(last.end - hit));
        ray.rings = CutRings(length, kFirstRing * size, random);
        ray.firstShard = int(shards.size());
        float from = 0;
        for (const float to : ray.rings) {
            shards.push_back({.corners = {Mix(hit, last.end, from), Mix(hit, ray.end, from),
                                          Mix(hit, ray.end, to), Mix(hit, last.end, to)},
                              .isAnchored = to == 1});
            from = to;
        }
        if (random.GetFloat() < kSplinterChance) {
            const float depth = random.GetFloatInRange(0.2f, 0.4f),
                        reach = random.GetFloatInRange(0.01f, 0.05f);
            splinters.push_back({int(shards.size()) - 1,
                                 {last.end, Mix(Mix(last.end, ray.end, depth), hit, reach),
                                  Mix(Mix(last.end, ray.end, 1 - depth), hit, reach), ray.end}});
        }
    }
    for (std::size_t i = 0; i < rays.size(); ++i) {
        const Ray &ray = rays[i], &next = rays[(i + 1) % rays.size()];
        for (std::size_t ring = 0; ring < ray.rings.size(); ++ring) {
            const int shard = ray.firstShard + int(ring);
            if (ring + 1 < ray.rings.size()) {
                joints.push_back({shard, shard + 1});
            }
            const auto beside = std::ranges::lower_bound(next.rings, ray.rings[ring]);
            joints.push_back(
                {shard, next.firstShard + int(std::min(beside, next.rings.end() - 1) - next.rings.begin())});
        }
    }
}
