#include "common/code/animation/CharacterLight.h"
#include "common/code/scene/map/TestMap.h"

#include <gtest/gtest.h>

TEST(CharacterLight, ChangesAtOnceOnlyAfterAPause)
{
    TestMap map(2, 1, 0, {});
    BFLight& light = map.scene.CreateLight();
    light.mKind = BFLight::kAmbient;
    light.mFlags[BFLight::kLightsMoving] = true;
    map.GetRoom(0).AddLight(light, true);
    CharacterLight character;
    BFGroupNode body;
    character.ShineOn(body);
    const auto getLight = [&](float now, bool isOn) {
        map.scene.UpdateLights(0, now);
        light.mNode->mAmbient = isOn ? BFColor(1, 1, 1, 1) : BFColor(0, 0, 0, 1);
        character.Update(map.GetRoom(0), {5, 5, 1}, {});
        return body.GetPassEntries()[0].light->mAmbient.red;
    };
    EXPECT_EQ(getLight(10, true), 1);
    EXPECT_GT(getLight(10.02f, false), 0.8f);
    EXPECT_EQ(getLight(12, false), 0); // the person was out of view
    EXPECT_EQ(character.Update(map.GetRoom(1), {15, 5, 1}, {}), 1) << "a room without lights";
}
