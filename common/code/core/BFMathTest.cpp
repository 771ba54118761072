/*
 * Compares the fast roots and the sine and cosine with the standard library over wide ranges, and
 * checks angle wrapping with a table of worked cases.
 */
#include "common/code/core/BFMath.h"

#include <gtest/gtest.h>
#include <ostream>

namespace {

TEST(BFMath, FastRootsHaveTheExpectedAccuracy)
{
    // Includes the error of the fast root itself: the exact root of 3 is 1.7320508.
    const std::pair<float, float> kRoots[] = {{4, 2},      {100, 10},   {2, 1.4142135f}, {3, 1.7320505f},
                                              {1e-15f, 0}, {1e-40f, 0}, {0, 0}};
    for (const auto& [x, root] : kRoots) {
        // The tolerance is relative, so a root of 0 must be exact: 1e-15 lies below FastSqrt's
        // cutoff of 2^-46, about 1.4e-14.
        EXPECT_NEAR(FastSqrt(x), root, root * 1.5e-7f) << x;
    }
    // Growing by a factor gives small and large exponents equally many samples. FastInvSqrt
    // refines its table value twice and FastSqrt once, hence the tighter bound for the former.
    for (float x = 1e-10f; x < 1e6f; x *= 1.0137f) {
        EXPECT_NEAR(FastSqrt(x) / std::sqrt(x), 1, 6e-6f) << x;
        EXPECT_NEAR(FastInvSqrt(x) * std::sqrt(x), 1, 3e-7f) << x;
    }
}

TEST(BFMath, SinCosIsAccurateInEveryQuadrant)
{
    for (float angle = -20; angle < 20; angle += 0.01f) {
        const auto [sin, cos] = SinCos(angle);
        ASSERT_NEAR(sin, std::sin(angle), 0.002f) << angle;
        ASSERT_NEAR(cos, std::cos(angle), 0.002f) << angle;
    }
    EXPECT_NEAR(SinCos(kBFPi).cos, -1, 1e-5f);
    EXPECT_NEAR(SinCos(-kBFPi / 2).sin, -1, 1e-5f);
}

TEST(BFMath, AnglesWrapIntoOneTurn)
{
    constexpr float kTurn = 2 * kBFPi;
    // In the last case fmod leaves -2, and one added turn brings it into range.
    const std::pair<float, float> kCases[] = {{1, 1},          {kTurn, 0},  {kTurn + 1, 1},
                                              {-1, kTurn - 1}, {-1e-9f, 0}, {-3 * kTurn - 2, kTurn - 2}};
    for (const auto& [angle, wrapped] : kCases) {
        EXPECT_NEAR(WrapAngle(angle), wrapped, 2e-6f) << angle;
        EXPECT_LT(WrapAngle(angle), kTurn) << angle;
    }
}

} // namespace
