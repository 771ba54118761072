#include "code/effects/WeatherEffect.h"

#include <gtest/gtest.h>

namespace {

TEST(RainEffect, FallsAtASlantAtMost)
{
    const struct {
        BFVector3 wanted, direction;
    } kCases[] = {
        {{0, 0, 0}, {0, 0, -1}},
        {{0.6f, 0, -1.6f}, {0.351123f, 0, -0.936329f}},
        {{3, 0, -0.1f}, {0.707107f, 0, -0.707107f}},
        {{0, -2, 0}, {0, -0.707107f, -0.707107f}},
        {{0, 0, 5}, {0, 0, -1}}, // it never rains upwards
    };
    RainEffect rain;
    for (const auto& [wanted, direction] : kCases) {
        rain.SetDirection(wanted);
        EXPECT_LT(BFVector3::Distance(rain.GetDirection(), direction), 1e-4f) << wanted.x << ' ' << wanted.y;
    }
}

} // namespace
