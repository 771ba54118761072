/*
 * Walks through the shared noise in small steps to check that it has no jumps, keeps to its range
 * and is 0 at whole numbers, also below 0 and above 256, where the tables repeat.
 */
#include "common/code/core/BFPerlinNoise.h"

#include <gtest/gtest.h>

namespace {

TEST(BFPerlinNoise, IsSmoothAndZeroAtWholeNumbers)
{
    const BFPerlinNoise& noise = BFPerlinNoise::Get();
    float highest = 0;
    float last2 = noise.PerlinNoise2D(-30, 0.3f);
    float last3 = noise.PerlinNoise3D(-30, 0.3f, 0.7f);
    for (float x = -30; x < 300; x += 0.01f) {
        const float n2 = noise.PerlinNoise2D(x, 0.3f);
        const float n3 = noise.PerlinNoise3D(x, 0.3f, 0.7f);
        ASSERT_NEAR(n2, last2, 0.06f) << x;
        ASSERT_NEAR(n3, last3, 0.06f) << x;
        last2 = n2;
        last3 = n3;
        highest = std::max({highest, std::abs(n2), std::abs(n3)});
    }
    // Rules out noise that is smooth only because it is nearly flat.
    EXPECT_GT(highest, 0.3f);
    EXPECT_LT(highest, 1.01f);
    EXPECT_EQ(noise.PerlinNoise2D(-7, 260), 0);
    EXPECT_EQ(noise.PerlinNoise3D(-7, 260, 3), 0);
}

} // namespace
