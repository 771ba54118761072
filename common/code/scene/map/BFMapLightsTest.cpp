#include "common/code/scene/map/TestMap.h"
#include "common/code/scene/view/TestRenderer.h"

#include <gtest/gtest.h>

namespace {

class MapLights : public testing::Test {
protected:
    BFLight& AddLight(int room, BFLight::Kind kind, const BFVector3& position, float range)
    {
        BFLight& light = mMap.scene.CreateLight();
        light.mKind = kind;
        light.mPosition = position;
        light.SetRange(range);
        light.mLightStates = 3;
        mMap.GetRoom(room).AddLight(light, true);
        return light;
    }

    std::size_t CountLights(int room) const
    {
        return mMap.GetRoom(room).GetModel()->GetSubMesh(0)->GetPassEntries().size();
    }

    TestRenderer mRenderer;
    TestMap mMap{3, 1, 0, {}};
};

TEST_F(MapLights, ShineThroughADoorIntoTheNextRoomOnly)
{
    const BFVector3 door = mMap.scene.GetPortals()[0]->GetBoundingSphere().center;
    const BFLight& near = AddLight(0, BFLight::kPoint, door - BFVector3{1, 0, 0}, 30);
    AddLight(0, BFLight::kPoint, {1, 5, 1}, 2); // only reaches its own room
    BFLight& away = AddLight(0, BFLight::kSpot, door - BFVector3{1, 0, 0}, 30);
    away.mDirection = {-1, 0, 0};
    BFLight& square = AddLight(0, BFLight::kSquareSpot, door - BFVector3{3, 0, 0}, 30);
    mMap.scene.PrepareLoadedGeometry();
    EXPECT_EQ(mMap.GetRoom(0).GetLights().size(), 4u);
    EXPECT_EQ(mMap.GetRoom(1).GetLights(), (std::vector<BFLight*>{const_cast<BFLight*>(&near), &square}));
    EXPECT_TRUE(mMap.GetRoom(2).GetLights().empty());
    EXPECT_EQ(CountLights(1), 2u);
}

TEST_F(MapLights, AreLimitedToFourPerPartOrASingleSun)
{
    for (int i = 0; i < 6; ++i) {
        AddLight(0, BFLight::kPoint, {5, 5, 1}, 1);
    }
    AddLight(2, BFLight::kPoint, {25, 5, 1}, 1);
    const BFLight& sun = AddLight(2, BFLight::kSun, {}, 1);
    mMap.scene.PrepareLoadedGeometry();
    EXPECT_EQ(CountLights(0), 4u);
    ASSERT_EQ(CountLights(2), 1u);
    EXPECT_EQ(mMap.GetRoom(2).GetModel()->GetSubMesh(0)->GetPassEntries()[0].light, sun.mNode.Get());
}

TEST_F(MapLights, HaveASeparateSpecularColour)
{
    BFLight& light = AddLight(0, BFLight::kPoint, {5, 5, 1}, 1);
    light.mSpecularColour = {0.25f, 0.5f, 0.75f, 1};
    light.mBrightness = 2;
    light.UpdateNodes();
    BFLightRegistry registry;
    registry.Activate(*light.mNode, 0);
    EXPECT_EQ(registry.Find(*light.mNode)->specular, light.mSpecularColour.Scale(2));
}

TEST(BFLight, BlinksAndFades)
{
    BFLight light;
    light.mFlags[BFLight::kProjectsTexture] = true;
    light.mAnimation = {.kind = BFLight::Animation::kBlinks, .onTime = 1, .offTime = 0.5f};
    light.CreateNodes();
    const auto step = [&light] {
        light.Animate(0.25f);
        return static_cast<const BFProjectorNode&>(*light.mNode).GetIntensity();
    };
    for (const int expected : {1, 1, 1, 1, 0, 0, 1, 1, 1, 1, 0}) {
        EXPECT_EQ(step(), float(expected));
    }
    light.mAnimation.kind = BFLight::Animation::kFades;
    light.mAnimation.minimum = 0.2f;
    step(); // at the end of the dark phase
    for (const float expected : {0.4f, 0.6f, 0.8f, 1.0f}) {
        EXPECT_NEAR(step(), expected, 0.01f);
    }
}

TEST_F(MapLights, SwitcherPausesBetweenActivePeriods)
{
    BFLight& light = AddLight(0, BFLight::kPoint, {5, 5, 1}, 1);
    light.mLightStates = 1; // off in state 1
    const auto lamp = BFRef<BFGroupNode>::Take(new BFGroupNode);
    lamp->SetName("lamp");
    mMap.AddActor(0, {5, 5, 1}, lamp);
    light.mMotion.names[0] = "lamp";
    BFLightSwitcher switcher;
    switcher.mRooms = {&mMap.GetRoom(0)};
    switcher.mTiming = {.stateDuration = {2, 1}, .activePeriod = 4, .pausePeriod = 10, .endState = 1};
    switcher.Start(0);
    const struct {
        float time;
        std::uint32_t state;
        bool active;
    } kSteps[] = {{1, 0, true}, {2, 1, true}, {3, 0, true}, {4, 1, false}, {13, 1, false}, {14, 0, true}};
    for (const auto& step : kSteps) {
        switcher.Update(step.time);
        EXPECT_EQ(mMap.GetRoom(0).mLightState, step.state) << step.time;
        EXPECT_EQ(switcher.IsActive(), step.active) << step.time;
        EXPECT_EQ(light.mNode->mEnabled, step.state == 0) << step.time;
        EXPECT_EQ(lamp->IsHidden(), step.state == 1) << step.time;
    }
    EXPECT_TRUE(mMap.GetRoom(0).mHasChangedLights);
}

} // namespace
