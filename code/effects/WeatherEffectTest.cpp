#include "code/effects/WeatherEffect.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/scene/view/BFCamera.h"
#include "common/code/simcore/BFSimScene.h"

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

std::array<std::int32_t, 3> Save(const WeatherEffect& weather) // quality, count and target count
{
    std::stringstream saved;
    weather.Write(saved);
    return ReadBytes<std::array<std::int32_t, 3>>(saved);
}

TEST(WeatherEffect, StaysThinUntilQualityIsSet)
{
    for (const auto& [kind, thin, denser] : {std::array{0, 250, 500}, std::array{1, 833, 1250}}) {
        const std::unique_ptr<WeatherEffect> weather = WeatherEffect::Create(kind);
        const std::unique_ptr<WeatherEffect> loaded = WeatherEffect::Create(kind);
        EXPECT_EQ(Save(*weather), (std::array{2, 0, thin}));
        std::stringstream saved;
        weather->Write(saved);
        loaded->Read(saved);
        EXPECT_EQ(Save(*loaded), (std::array{2, 0, thin}));
        weather->SetQuality(1);
        EXPECT_EQ(Save(*weather), (std::array{1, 0, denser}));
    }
}

TEST(WeatherEffect, SurroundsThePlayerAtOnceAndThenChangesGradually)
{
    constexpr float kSeconds = 0.25f;
    constexpr BFVector3 kHere = {}, kFarAway = {100, 0, 0};
    BFSimScene::GetInstance();
    for (const auto& [kind, most, change] : {std::array{0, 1750, 100}, std::array{1, 6000, 50}}) {
        const std::unique_ptr<WeatherEffect> weather = WeatherEffect::Create(kind);
        const auto count = [&](int quality, const BFVector3& viewer) {
            weather->SetQuality(quality);
            weather->Update(kSeconds, viewer, BFCamera());
            return Save(*weather)[1];
        };
        EXPECT_EQ(count(3, kHere), most);
        EXPECT_EQ(count(0, kHere), most - change);
        EXPECT_EQ(count(0, kHere), most - 2 * change);
        EXPECT_EQ(count(3, kHere), most - change);
        EXPECT_EQ(count(3, kFarAway), most);
    }
    BFSimScene::DestroyInstance();
}

} // namespace
