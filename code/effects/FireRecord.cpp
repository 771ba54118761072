#include "code/effects/FireRecord.h"

#include "code/effects/OzeEffectsMgr.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/core/BFBinaryExchange.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/display/OzeDisplayMgr.h"
#include "common/code/simcore/BFSimRoom.h"

namespace {

constexpr float kFadeTime = 2; // seconds
constexpr BFColor kYellow = {1, 0.749f, 0.251f, 1}, kOrange = {0.992f, 0.671f, 0, 1};

} // namespace

FireRecord::FireRecord() : mLight(BFRef<BFLightNode>::Take(new BFLightNode))
{
    mLight->mKind = BFLightNode::kAmbient;
    mLight->mDiffuse = mLight->mSpecular = {0, 0, 0, 1};
    mLight->mAmbient = kYellow;
    mLight->UpdateTransform();
}

void FireRecord::Bind(const SimHuman& human)
{
    Release();
    mHuman = human.GetObjectID();
    mNode = human.mNode;
    mNode->AddPassEntry(*mLight, 0);
    mLastPosition = human.GetBonePoint(HumanBone::Head);
}

void FireRecord::Release()
{
    for (BurnPoint& point : mPoints) {
        LetRunOut(point);
        point.timeLeft = 0;
    }
    if (mNode) {
        mNode->RemovePassEntry(*mLight);
        mNode = {};
    }
    mHuman = -1;
}

void FireRecord::LetRunOut(BurnPoint& point)
{
    constexpr float kMilliseconds = 1000;
    if (point.flame) {
        point.flame->LetRunOut(kMilliseconds * kFadeTime);
        point.flame = nullptr;
    }
}

void FireRecord::IgniteBurnPoint(std::size_t bone, float seconds)
{
    BurnPoint& point = mPoints[bone];
    const SimHuman* const human = SimQueries::GetSimHumanFromID(mHuman);
    OzeEffectsMgr& effects = *OzeEffectsMgr::Get();
    const auto* const look =
        dynamic_cast<const ParticleEffectData*>(effects.FindDefinition("Fire_character"));
    if (!human || !look) {
        return;
    }
    point.timeLeft = std::max(point.timeLeft, seconds + kFadeTime);
    if (!point.flame) {
        ParticleRequest request(*look);
        request.mPlace.position = human->GetBonePoint(HumanBone(bone));
        request.mIsPooled = false;
        request.mIsLooping = true; // ended by LetRunOut
        point.flame = effects.CreateEffect(request);
    }
}

void FireRecord::Exchange(BFBinaryExchange& stream)
{
    for (std::size_t i = 0; i < mPoints.size(); ++i) {
        float timeLeft = mPoints[i].timeLeft;
        stream(timeLeft);
        if (stream.IsReading() && timeLeft > kFadeTime) {
            IgniteBurnPoint(i, timeLeft - kFadeTime);
        }
    }
}

void FireRecord::Update(float seconds)
{
    constexpr float kLead = 0.1f, kInFront = 0.05f;
    const SimHuman* const human = SimQueries::GetSimHumanFromID(mHuman);
    if (!human || !human->GetRoom()) {
        Release();
        return;
    }
    const BFVector3 head = human->GetBonePoint(HumanBone::Head), moved = head - mLastPosition;
    // The flames lean in the direction of movement, or appear in front of a person standing still.
    const BFVector3 offset = moved.IsZero() ? -kInFront * OzeDisplayMgr::Get()->GetCamera().GetView().forward
                                            : kLead * moved.GetNormalized();
    mLastPosition = head;
    int burning = 0;
    float brightness = 0;
    for (std::size_t i = 0; i < mPoints.size(); ++i) {
        BurnPoint& point = mPoints[i];
        if (point.timeLeft <= 0) {
            continue;
        }
        point.timeLeft -= seconds;
        if (point.timeLeft <= kFadeTime) {
            LetRunOut(point);
        } else if (point.flame) {
            point.flame->SetPosition(human->GetBonePoint(HumanBone(i)) + offset);
        }
        brightness += std::clamp(point.timeLeft / kFadeTime, 0.0f, 1.0f);
        ++burning;
    }
    Flicker(burning > 0 ? brightness / float(burning) : 0);
    if (burning == 0) {
        Release();
    }
}

void FireRecord::Flicker(float brightness)
{
    constexpr float kPeriod = 0.2f, kStrength = 0.45f;
    const float phase = std::fmod(BFClockMgr::Get()->GetTime(), kPeriod) / kPeriod;
    const float part = 1 - std::abs(2 * phase - 1);
    mLight->mAmbient = (1 - part) * kYellow + part * kOrange;
    mLight->mIntensity = kStrength * brightness;
}
