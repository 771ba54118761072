#include "common/code/effects/AnimatedLightEffect.h"

#include "common/code/effects/LightHaloEffect.h"
#include "common/code/scene/map/BFRoom.h"

namespace {

// The part of the period that has passed, from 0 to 1. Periods last at least a millisecond.
float GetPhase(float rate, float now)
{
    constexpr float kMinute = 60000;
    const float period = std::max(std::trunc(std::abs(kMinute / rate)), 1.0f);
    return std::fmod(std::trunc(now), period) / period;
}

} // namespace

bool AnimatedLightEffect::IsNeededBy(const BFLight& light)
{
    const BFLight::Motion& motion = light.mMotion;
    return light.mNode && (motion.speed != 0 || (motion.mode != kSteady && motion.amount != 0));
}

bool AnimatedLightEffect::HasHalo(const BFLight& light)
{
    constexpr std::size_t kWithHalo = 14;
    return light.mFlags[kWithHalo];
}

AnimatedLightEffect::AnimatedLightEffect(BFLight& light, LightHaloEffect* halo) : mLight(&light), mHalo(halo)
{
    const BFRoom* const room = light.mHomeRoom;
    for (const BFString& name : light.mMotion.names) {
        BFXformObject* const lamp = room && !name.IsEmpty() ? room->FindNode(name.View()) : nullptr;
        if (lamp && lamp != room->GetModel()) {
            mLamps.push_back(lamp);
        }
    }
    if (mHalo) {
        mHalo->SetColor({light.mColour.red, light.mColour.green, light.mColour.blue, 1});
    }
}

void AnimatedLightEffect::ColourLamps(const BFColor& colour) const
{
    for (BFXformObject* const lamp : mLamps) {
        if (BFGroupNode* const group = lamp->AsGroup()) {
            group->SetModelColour(colour);
        } else if (BFModelNode* const model = lamp->AsModel()) {
            model->ApplyColour(colour, false);
        }
    }
}

void AnimatedLightEffect::Update(float now)
{
    const BFLight::Motion& motion = mLight->mMotion;
    BFLightNode& node = *mLight->mNode;
    if (mHalo) {
        mHalo->SetFlag(BaseEffect::kEnabled, node.mEnabled);
    }
    if (motion.mode == kPulse && motion.amount != 0) {
        const float intensity = std::sin(2 * kBFPi * GetPhase(motion.amount, now)) / 2 + 0.5f;
        const BFColor& colour = mLight->mColour;
        node.mIntensity = intensity;
        ColourLamps(intensity * colour);
        if (mHalo) {
            mHalo->SetColor({intensity * colour.red, intensity * colour.green, intensity * colour.blue, 1});
        }
    } else if (motion.mode == kColourCycle && motion.amount != 0) {
        node.mDiffuse = HSVToColor(360 * GetPhase(motion.amount, now), 1, 1);
        ColourLamps(node.mDiffuse);
        if (mHalo) {
            mHalo->SetColor(node.mDiffuse);
        }
    }
    if (motion.speed != 0) {
        const float angle = 2 * kBFPi * GetPhase(motion.speed, now);
        node.SetOrientation(BFQuaternion().SetFromAxisAngle(motion.axis, angle) * mLight->mOrientation);
        node.UpdateTransform();
    }
}

BFColor HSVToColor(float hue, float saturation, float value)
{
    if (saturation == 0) {
        return {value, value, value, 1};
    }
    const float sector = std::floor(hue / 60), part = hue / 60 - sector;
    const float p = value * (1 - saturation), q = value * (1 - saturation * part),
                t = value * (1 - saturation * (1 - part));
    switch (int(sector)) {
    case 0:
        return {value, t, p, 1};
    case 1:
        return {q, value, p, 1};
    case 2:
        return {p, value, t, 1};
    case 3:
        return {p, q, value, 1};
    case 4:
        return {t, p, value, 1};
    default:
        return {value, p, q, 1};
    }
}
