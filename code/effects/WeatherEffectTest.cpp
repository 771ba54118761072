#include "code/effects/WeatherEffect.h"

#include "common/code/core/BFBinaryStream.h"

#include <gtest/gtest.h>

namespace {

TEST(RainEffect, SlantIsLimited)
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

TEST(WeatherEffect, StaysThinUntilQualityIsSet)
{
    const auto save = [](const WeatherEffect& weather) {
        std::stringstream saved;
        weather.Write(saved);
        return ReadBytes<std::array<std::int32_t, 3>>(saved); // quality, count and target count
    };
    for (const auto& [kind, thin, denser] : {std::array{0, 250, 500}, std::array{1, 833, 1250}}) {
        const std::unique_ptr<WeatherEffect> weather = WeatherEffect::Create(kind);
        const std::unique_ptr<WeatherEffect> loaded = WeatherEffect::Create(kind);
        EXPECT_EQ(save(*weather), (std::array{2, 0, thin}));
        std::stringstream saved;
        weather->Write(saved);
        loaded->Read(saved);
        EXPECT_EQ(save(*loaded), (std::array{2, 0, thin}));
        weather->SetQuality(1);
        EXPECT_EQ(save(*weather), (std::array{1, 0, denser}));
    }
}

} // namespace
