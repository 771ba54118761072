#include "common/code/animation/CharacterLight.h"

#include "common/code/scene/map/BFMapScene.h"

#include <algorithm>
#include <utility>

namespace {

BFRef<BFLightNode> MakeLight(BFLightNode::Kind kind)
{
    auto light = BFRef<BFLightNode>::Take(new BFLightNode);
    light->mKind = kind;
    light->mAmbient = light->mDiffuse = light->mSpecular = {0, 0, 0, 1};
    return light;
}

float GetBrightness(const BFColor& colour)
{
    return (colour.red + colour.green + colour.blue) / 3;
}

} // namespace

CharacterLight::CharacterLight()
    : mAmbient(MakeLight(BFLightNode::kAmbient)), mMain(MakeLight(BFLightNode::kDirectional))
{
}

void CharacterLight::ShineOn(BFSceneNode& node)
{
    node.AddPassEntry(*mAmbient, 0);
    node.AddPassEntry(*mMain, 0);
}

void CharacterLight::Leave(BFSceneNode& node)
{
    node.RemovePassEntry(*mAmbient);
    node.RemovePassEntry(*mMain);
}

float CharacterLight::Update(const BFRoom& room, const BFVector3& point, const SunTest& isSunlit)
{
    constexpr float kChange = 0.15f;    // share of the difference made up per frame
    constexpr float kSoftTime = 0.25f;  // seconds; after a longer pause the light changes at once
    constexpr float kThrownBack = 0.4f; // share of lamp light that floor and walls scatter as ambient light
    BFColor ambient = {0, 0, 0, 1}, sun = ambient, lamps = ambient;
    BFVector3 way; // main direction of the light
    if (room.GetLights().empty()) {
        ambient = {}; // white, like the walls of rooms without lights
    }
    for (const BFLight* const light : room.GetLights()) {
        const bool isSun = light->mKind == BFLight::kSun || light->mKind == BFLight::kDirectional;
        if (!light->mNode || !light->mNode->mEnabled || light->mFlags[BFLight::kProjectsTexture] ||
            !light->mFlags[BFLight::kLightsMoving] || (isSun && !isSunlit(-light->mNode->GetDirection()))) {
            continue;
        }
        const BFLightNode::Sample sample = light->mNode->LightPoint(point);
        if (light->mKind == BFLight::kAmbient) {
            ambient.AddRGB(sample.colour);
        } else {
            (isSun ? sun : lamps).AddRGB(sample.colour);
            way += (isSun ? 1 : -1) * GetBrightness(sample.colour) * sample.direction;
        }
    }
    lamps.Normalize(); // keeps people below a lamp from turning all white
    const float now = room.GetScene().GetTime();
    const float change = now - std::exchange(mTime, now) > kSoftTime ? 1 : kChange;
    const auto approach = [change](BFColor& colour, const BFColor& aim) {
        colour = (1 - change) * colour + change * aim;
    };
    BFColor soft = ambient, straight = sun;
    soft.AddRGB(kThrownBack * lamps);
    straight.AddRGB((1 - kThrownBack) * lamps);
    approach(mAmbient->mAmbient, soft);
    approach(mMain->mDiffuse, straight);
    mMain->mSpecular = mMain->mDiffuse;
    if (!way.IsZero()) {
        const BFVector3 direction = (1 - change) * mMain->mLocalDirection + change * way.GetNormalized();
        mMain->mLocalDirection = direction.GetNormalized();
        mMain->ComputeWorldTransform();
    }
    return std::min(GetBrightness(ambient) + GetBrightness(sun) + GetBrightness(lamps), 1.0f);
}
