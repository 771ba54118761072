#include "common/code/animation/FloatCurve.h"

#include <gtest/gtest.h>
#include <sstream>

TEST(FloatCurve, InterpolatesItsKeys)
{
    const FloatCurve rise(FloatCurve::kLinear, {{0, 0, 0, 0}, {2, 0, 0, 1}, {4, 0, 0, 0.5f}});
    const FloatCurve smooth(FloatCurve::kHermite, {{1, 0, 0, 0.5f}, {2, 0, 0, 1}});
    const FloatCurve steep(FloatCurve::kHermite, {{0, 0, 900, 0.5f}, {1, 0, 0, 1}});
    const struct {
        const FloatCurve& curve;
        float time;
        std::optional<float> expected;
    } kCases[] = {
        {rise, 0, std::nullopt}, // the first key's value is 0
        {rise, 0.5f, 0.25f},     {rise, 2, 1.0f},       {rise, 3, 0.75f},    {rise, 5, 0.5f},
        {smooth, 0, 0.5f},       {smooth, 1.5f, 0.75f}, {steep, 0.5f, 1.0f}, {FloatCurve(), 0, std::nullopt},
    };
    for (const auto& c : kCases) {
        EXPECT_EQ(c.curve.Evaluate(c.time), c.expected) << c.time;
        std::stringstream stream;
        c.curve.WriteBin(stream);
        FloatCurve read;
        EXPECT_TRUE(read.ReadBin(stream));
        EXPECT_EQ(read.Evaluate(c.time), c.expected) << c.time;
    }
}
