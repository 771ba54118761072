// How people look in the view that is about to be drawn.
#include "code/effects/OzeEffectsMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/PlayerInView.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/motion/HumanMotionControlMixer.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/display/OzeDisplayMgr.h"
#include "common/code/scene/map/Actor.h"
#include "common/code/simcore/BFSimScene.h"

namespace {

const SimHuman* GetWhoLooks()
{
    return SimPlayerEyes::GetPlayerCameraObject(GetPlayerInView());
}

bool IsSeenFromInside(const SimHuman& human)
{
    return SimPlayerEyes::IsPlayerCameraFirstPerson() && GetWhoLooks() == &human;
}

void AddShadow(const SimHuman& human, float sunlight)
{
    enum Detail { kNone, kSoft, kRealOfOwnSide, kOnThemselves, kReal };
    constexpr float kFaintest = 0.01f;
    const int detail = BFGameStateMgr::Get()->GetOptions()->mVideo.mCharacterShadowDetail;
    const BFVector3 feet = human.GetFeetPosition();
    const float distance = BFVector3::Distance(feet, OzeDisplayMgr::Get()->GetCameraPosition());
    if (detail == kNone || distance > OzeGameConstants::kShadowRange || !human.GetRoom()) {
        return;
    }
    OzeEffectsMgr& effects = *OzeEffectsMgr::Get();
    const SimHuman* const player = GetWhoLooks();
    const bool isOwnSide = player && player->mTeam == human.mTeam;
    float rest = 1; // what the real shadow leaves to the blob shadow
    if (detail >= (isOwnSide ? kRealOfOwnSide : kReal)) {
        rest -= effects.AddShadowCaster(*human.mActor, *human.GetRoom()->mRoom, sunlight,
                                        detail >= kOnThemselves);
    }
    if (rest < kFaintest || human.IsDead() || human.mState.mControls.IsClimbing()) {
        return; // blob shadows lie between the feet of standing people
    }
    BFFloorQueryResult floor;
    if (human.FindFloorUnder(feet + 0.5f * OzeGameConstants::kUp, floor)) {
        effects.AddBlobShadow({feet.x, feet.y, floor.mHeight}, floor.mNormal,
                              human.GetBonePoint(HumanBone::LeftFoot),
                              human.GetBonePoint(HumanBone::RightFoot), rest);
    }
}

// Lamps on the body, which teammates with night vision see blinking. The model says where they are.
void ShowToOwnSide(const SimHuman& human)
{
    constexpr float kPeriod = 1.1f, kFlash = 0.1f, kPhase = 0.37f;
    const SimHuman* const player = GetWhoLooks();
    const float phase = kPhase * float(human.GetObjectID());
    if (!human.mMixer || !player || player->mTeam != human.mTeam ||
        !SimPlayerEyes::GetPlayerCameraViewFlag() ||
        OzeStateMgr::Get()->GetGameInfo().mGameType == OzeGameInfo::kFreeForAll ||
        std::fmod(BFClockMgr::Get()->GetTime() + phase, kPeriod) > kFlash) {
        return;
    }
    const MotionManager& body = human.mMixer->GetManager();
    for (int i = 0;; ++i) {
        const auto lamp = body.FindAttachmentPoint("irtag" + std::to_string(i) + "_attachment");
        if (!lamp) {
            return;
        }
        OzeEffectsMgr::Get()->AddIRTag(
            human.GetPlace().TransformPoint(body.GetAttachmentPlace(*lamp).translation));
    }
}

} // namespace

void SimHuman::UpdateVisuals()
{
    const bool isSeen = mActor && mActor->IsVisibleThisFrame();
    UpdateLightLevel(isSeen); // first, as the shadow depends on it
    const bool lies = IsDead() && !(mMixer && mMixer->IsRagdollActive());
    SetFlag(kCastsShadow, isSeen && !lies && !IsSeenFromInside(*this));
    if (HasFlag(kCastsShadow) && OzeEffectsMgr::Get()) {
        AddShadow(*this, mSenses.mSunlight);
    }
    if (isSeen && !IsSeenFromInside(*this)) {
        ShowToOwnSide(*this);
    }
}

// Guards' sight depends on the light level, so it is updated even for unseen people and without a display.
void SimHuman::UpdateLightLevel(bool isSeen)
{
    constexpr float kUnseenTime = 1, kSunTime = 1, kFar = 60;
    constexpr float kFadeIn = 2, kFadeOut = 4; // per second
    const float now = BFClockMgr::Get()->GetTime();
    const BFSimRoom* const room = GetRoom();
    if (!mMixer || !room || !room->mRoom || (!isSeen && now - mSenses.mLightTime < kUnseenTime)) {
        return;
    }
    const float passed = now - std::exchange(mSenses.mLightTime, now);
    bool isInSun = false; // if the room has no sun
    const auto isSunlit = [this, now, &isInSun](const BFVector3& toSun) {
        if (now - mSenses.mSunTime >= kSunTime) {
            const BFVector3 chest = GetTargetPoint();
            mSenses.mSunTime = now;
            mSenses.mIsSunlit = !BFSimScene::Get()->IsSegmentBlocked(chest, chest + kFar * toSun);
        }
        return isInSun = mSenses.mIsSunlit;
    };
    mSenses.mLightLevel = mMixer->ShineOnModels(*room->mRoom, isSunlit);
    const float change = isInSun ? kFadeIn : -kFadeOut;
    mSenses.mSunlight = std::clamp(mSenses.mSunlight + change * passed, 0.0f, 1.0f);
}
