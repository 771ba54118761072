#include "common/code/effects/AnimatedLightEffect.h"

#include "common/code/scene/map/TestMap.h"
#include "common/code/scene/view/TestRenderer.h"

#include <gtest/gtest.h>

TEST(AnimatedLightEffect, LampsPulseAndChangeTheirColour)
{
    BFLight light;
    light.CreateNodes();
    EXPECT_FALSE(AnimatedLightEffect::IsNeededBy(light));
    light.mMotion.mode = AnimatedLightEffect::kPulse;
    light.mMotion.amount = 60;
    ASSERT_TRUE(AnimatedLightEffect::IsNeededBy(light));
    AnimatedLightEffect lamp(light, nullptr);
    static constexpr std::pair<float, float> kPulse[] = {{0, 0.5f}, {250, 1}, {500, 0.5f}, {1750, 0}};
    for (const auto& [time, intensity] : kPulse) {
        lamp.Update(time);
        EXPECT_NEAR(light.mNode->mIntensity, intensity, 0.001f) << time;
    }
    light.mMotion.mode = AnimatedLightEffect::kColourCycle;
    light.mMotion.amount = 6;
    static constexpr std::pair<float, BFColor> kCycle[] = {
        {0, {1, 0, 0, 1}}, {3333, {0, 1, 0, 1}}, {6667, {0, 0, 1, 1}}};
    for (const auto& [time, colour] : kCycle) {
        lamp.Update(time);
        EXPECT_NEAR(light.mNode->mDiffuse.green, colour.green, 0.001f) << time;
        EXPECT_NEAR(light.mNode->mDiffuse.blue, colour.blue, 0.001f) << time;
    }
    light.mMotion.amount = 1e6f; // a period shorter than a millisecond must not cause a division by 0
    lamp.Update(5);
    EXPECT_TRUE(std::isfinite(light.mNode->mDiffuse.red));
}

TEST(AnimatedLightEffect, LampModelPulsesToo)
{
    TestMap map(1, 1, 0, {});
    const auto lamp = BFRef<BFPolygonalModel>::Take(new BFPolygonalModel);
    lamp->BuildCube(1);
    lamp->SetName("lamp");
    lamp->GetSubMesh(0)->SetMaterial(BFRef<TestMaterial>::Take(new TestMaterial).Get());
    map.AddActor(0, {}, lamp);
    BFLight light;
    light.CreateNodes();
    light.mHomeRoom = &map.GetRoom(0);
    light.mColour = {1, 0, 0, 1};
    light.mMotion.mode = AnimatedLightEffect::kPulse;
    light.mMotion.amount = 60;
    light.mMotion.names[1] = "lamp";
    AnimatedLightEffect effect(light, nullptr);
    effect.Update(250);
    EXPECT_EQ(lamp->GetSubMesh(0)->Get<kPackedColours>()[0], 0xFFFF0000);
    effect.Update(750);
    EXPECT_EQ(lamp->GetSubMesh(0)->Get<kPackedColours>()[0] & 0xFFFFFF, 0u);
}
