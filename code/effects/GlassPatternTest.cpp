#include "code/effects/GlassPattern.h"

#include "common/code/core/BFRandom.h"

#include <gtest/gtest.h>

namespace {

constexpr BFVector2 kPane[] = {{-1, -0.5f}, {1, -0.5f}, {1, 0.5f}, {-1, 0.5f}};

float GetArea(const GlassPattern& pattern)
{
    float area = 0;
    for (const GlassPattern::Shard& shard : pattern.shards) {
        area += shard.GetArea();
    }
    return area;
}

} // namespace

TEST(GlassPattern, ShardsCoverThePane)
{
    BFRandom random;
    for (const BFVector2 hit : {BFVector2{0, 0}, {0.9f, 0.45f}, {-1, 0}, {3, 3}}) {
        for (const float size : {0.5f, 1.0f}) {
            SCOPED_TRACE(testing::Message() << hit.x << ' ' << hit.y << ' ' << size);
            const GlassPattern pattern(kPane, hit, size, random);
            EXPECT_NEAR(GetArea(pattern), 2, 0.02f);
            EXPECT_TRUE(std::ranges::any_of(pattern.shards, &GlassPattern::Shard::isAnchored));
            std::vector<bool> isHeld(pattern.shards.size());
            for (const auto& [a, b] : pattern.joints) {
                isHeld.at(std::size_t(a)) = isHeld.at(std::size_t(b)) = true;
            }
            EXPECT_EQ(std::ranges::count(isHeld, false), 0);
        }
    }
}

TEST(GlassPattern, SmallerSizesMakeMoreShards)
{
    BFRandom random;
    EXPECT_GT(GlassPattern(kPane, {}, 0.5f, random).shards.size(),
              GlassPattern(kPane, {}, 1, random).shards.size());
}
