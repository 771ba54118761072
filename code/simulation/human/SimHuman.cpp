#include "code/simulation/human/SimHuman.h"

#include "code/ai/OzeAIMgr.h"
#include "code/ai/agent/HumanAI.h"
#include "code/effects/OzeEffectsMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/simulation/human/HumanConstants.h"
#include "code/simulation/motion/HumanMotionControlMixer.h"
#include "code/simulation/senses/MentalImage.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/scene/nodes/BFGroupNode.h"
#include "common/code/scene/nodes/BFModelNode.h"

#include <algorithm>

SimHuman::SimHuman(const BFString& name)
    : OzeSimController(name), mMemory(std::make_unique<MentalImage>(*this)), mPhase(0)
{
}

SimHuman::~SimHuman()
{
    ReleasePhysicsObjects();
}

void SimHuman::Reset()
{
    OzeSimController::Reset();
    mState.Reset();
    if (mNode) { // corpses may have been hidden
        mNode->SetHidden(false);
    }
    mReplica = {};
    mMemory->Clear();
    if (mMixer) {
        mMixer->Reset();
    }
    mStride = {};
    mClimb = {};
    mSeat = {};
    mView = {};
    mPoints = {};
    mHands = {};
    mInventory.Clear();
    mAccuracy = {};
    mChances = {};
    mUse = {};
    LeaveCover();
    if (OzeEffectsMgr* const effects = OzeEffectsMgr::Get()) {
        effects->PutOut(*this);
        if (mNode && mNode->IsGroup()) {
            effects->RemoveNodeDecals(*mNode->AsGroup()); // blood from the previous life
        }
    }
    mHarm = {};
    mVision = {};
    mSenses = {};
    mVoice = {};
    mUseSound.Release();
}

bool SimHuman::GetStatusFlag() const
{
    const auto side = ActorSide(mRole.mActorState);
    return side == ActorSide::Terrorist || side == ActorSide::Mercenary || side == ActorSide::Mob;
}

bool SimHuman::IsTargetable() const
{
    const OzeRulesMgr& rules = *OzeRulesMgr::Get();
    if (!HasFlag(kDamageable) || rules.TestSwitch(OzeRulesMgr::kNobodyIsHurt) ||
        (IsLocalPlayerControlled() && rules.TestSwitch(OzeRulesMgr::kInvinciblePlayers))) {
        return false;
    }
    const HumanAI* const agent = GetAgent();
    return !rules.TestSwitch(OzeRulesMgr::kInvincibleAI) || !agent || agent->IsInAITeam();
}

bool SimHuman::IsActionPending()
{
    constexpr float kStepTime = 0.15f;
    if (mUse.mIsActing || mUse.mObject != -1 ||
        IsDoing({HumanMotionSlot::kUseItem, HumanMotionSlot::kManipulate})) {
        return true;
    }
    const float now = BFClockMgr::Get()->GetTime();
    const bool isNewStep = mState.mControls.IsMoving() && now - mUse.mStepNoticeTime > kStepTime;
    mUse.mStepNoticeTime = isNewStep ? now : mUse.mStepNoticeTime;
    return isNewStep;
}

bool SimHuman::CanActOn(std::int32_t id) const
{
    const Awareness* const known = mMemory->FindEntry(id);
    return (known && known->IsSighting()) || id == mUse.mObject;
}

void SimHuman::SetCinematicScripted(bool on)
{
    if (Item* const weapon = mInventory.GetSelectedItem(); on && weapon && weapon->IsInUse()) {
        weapon->StopUse(*this);
    }
    if (on) {
        StopInput();
    }
    OzeSimController::SetCinematicScripted(on);
}

float SimHuman::GetHeight() const
{
    return (GetStance() == kStanding ? kStandingHeight : kCrouchedHeight) * kHumanScale;
}

FireTeam* SimHuman::GetFireTeam() const
{
    OzeRulesMgr* const rules = OzeRulesMgr::Get();
    return rules ? rules->GetFireTeam(std::uint32_t(mTeam), mRole.mPlatoon, mRole.mFireTeam) : nullptr;
}

HumanAI* SimHuman::GetAgent() const
{
    const OzeAIMgr* const ai = OzeAIMgr::Get();
    return ai ? ai->GetHumanAIForSimHuman(this) : nullptr;
}

BFString SimHuman::GetDisplayName() const
{
    const OzeStateMgr* const state = OzeStateMgr::Get();
    const std::uint8_t slot = GetControllerSlot();
    if (state && state->IsMultiplayer() && slot < kPlayerSlotCount) {
        return state->GetPlayer(slot).mDetails.mName;
    }
    return mRole.mActor && !mRole.mActor->mName.IsEmpty() ? mRole.mActor->mName : mName;
}

bool SimHuman::IsPlayerOfThisMachine() const
{
    return IsLocalPlayerControlled() && GetMachineOfSlot(GetControllerSlot()) == GetLocalMachine();
}

SimHuman::Health SimHuman::GetHealthState() const
{
    return IsDead() ? kDead : HasWoundedLocation() ? kCritical : IsWounded() ? kHurt : kUnhurt;
}

bool SimHuman::HasWoundedLocation() const
{
    return std::ranges::count(mState.mControls.mDamage.mCurrent, 1) > 0;
}

bool SimHuman::IsHeadDestroyed() const
{
    return mState.mControls.mDamage.mCurrent[std::size_t(DamageLocation::Head)] <= 0;
}
