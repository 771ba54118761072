// The state of an agent and the link to its human.
#include "code/ai/agent/HumanAI.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/agent/CombatController.h"
#include "code/ai/agent/HumanAIAwareness.h"
#include "code/ai/agent/HumanAIInventory.h"
#include "code/ai/behaviors/agent/CaptiveBehavior.h"
#include "code/ai/behaviors/agent/FleeBehavior.h"
#include "code/ai/behaviors/agent/HandsUpBehavior.h"
#include "code/ai/behaviors/agent/LocationBehavior.h"
#include "code/ai/behaviors/agent/SurrenderBehavior.h"
#include "code/ai/behaviors/agent/ThrowGrenadeBehavior.h"
#include "code/ai/behaviors/team/GrenadeOrderBehavior.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/Alertness.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/motion/HumanMotionSlot.h"
#include "code/simulation/senses/Awareness.h"
#include "common/code/core/BFRandom.h"
#include "common/code/framework/BFGameObjectMgr.h"

#include <algorithm>

namespace {

// Staggers the agents, so that they don't all consider a grenade at the same time.
float GetFirstGrenadeTime(std::int32_t human)
{
    constexpr float kInterval = 1, kStep = 0.05f;
    constexpr std::int32_t kSteps = 21;
    return kInterval + kStep * float(std::max(human, 0) % kSteps);
}

} // namespace

HumanAI::HumanAI(const BFString& name, std::int32_t human)
    : AIUnit(name), mSimHumanId(human), mAwareness(std::make_unique<HumanAIAwareness>(*this)),
      mInventory(std::make_unique<HumanAIInventory>(*this)),
      mCombat(std::make_unique<CombatController>(*this))
{
    Reset();
}

HumanAI::~HumanAI()
{
    mBehaviors.Clear(); // they may still restore values of this agent
}

void HumanAI::Reset()
{
    mBehaviors.Clear();
    mAwareness->Reset();
    mInventory->Reset();
    *mCombat = CombatController(*this);
    mControls = {};
    mLook = {};
    mBody = {};
    mMood = {};
    mMood.mFidgetInterval = BFRandom::GetShared().GetFloatInRange(7, 20);
    mMood.mGrenadeTimer = GetFirstGrenadeTime(mSimHumanId);
    mTrail.Clear();
    mStuck.Reset();
    mPeek = {};
    mWay = {};
    mEscortLeader = {};
    mInteraction = {};
    mRoom = nullptr;
    mInteractDoor = mStimulusSourceId = -1;
    mCharacterClass = 0;
    mFormationSlot = 0;
    mThinkEnabled = mAwarenessEnabled = mGrenadesAllowed = mWasAIDriven = true;
    mAIDisabled = false;
}

bool HumanAI::FindHuman()
{
    mSimHuman = BFGameObjectMgr::Find<SimHuman>(mSimHumanId);
    return mSimHuman;
}

bool HumanAI::AttachSimHuman()
{
    if (!FindHuman()) {
        return false;
    }
    const SimHuman& human = *mSimHuman;
    // People who are held or led away, as in a saved game, are hostages too.
    mCharacterClass = std::int32_t(std::min(human.mRole.mActorState, std::uint32_t(ActorSide::Hostage)));
    mBody.mIsRaiseTold = human.IsWeaponRaisedShown();
    if (mBody.mIsRaiseTold) { // in a saved game: stays raised until the agent has looked for enemies
        RaiseWeapon();
    }
    mTrail.Clear();
    mStuck.Reset();
    RefreshPosition();
    TakeOver();
    return true;
}

// Keeps the current stance and view until the agent decides otherwise.
void HumanAI::TakeOver()
{
    mLook.mLookDirection = mSimHuman->GetViewDirection();
    mLook.mLookPriority = AgentLook::kFree;
    mLook.mMoveDirection = mSimHuman->mState.mLife.mFacing;
    SetStance(mSimHuman->GetStance());
}

void HumanAI::ResetBehaviors()
{
    mBehaviors.Clear();
    if (mLook.mLookPriority == AgentLook::kBehavior) {
        mLook.mLookPriority = AgentLook::kFree;
    }
    ReleaseInteraction();
}

void HumanAI::ReleaseInteraction()
{
    mInteraction = {};
    mControls.mGesture = 0;
}

bool HumanAI::IsCurrentBehaviorInCover() const
{
    return !mBehaviors.IsEmpty() && mBehaviors.GetCurrent()->IsInCover();
}

bool HumanAI::KeepsPost() const
{
    return !mBehaviors.IsEmpty() && mBehaviors.GetCurrent()->KeepsPost();
}

bool HumanAI::IsAlive() const
{
    return mSimHuman && !mSimHuman->IsDead();
}

bool HumanAI::IsPlayer() const
{
    return mSimHuman && !mSimHuman->IsAIEnabled();
}

bool HumanAI::IsLedByPlayer() const
{
    return IsPlayer() && !(OzeSimulationMgr::IsInScene() && mSimHuman->IsLocallyOwned());
}

bool HumanAI::IsOnLadder() const
{
    return IsAlive() && mSimHuman->mState.mControls.IsClimbing();
}

bool HumanAI::IsCaptive() const
{
    return IsCurrentBehaviorType(HandsUpBehavior::kType) || IsCurrentBehaviorType(CaptiveBehavior::kType) ||
           IsCurrentBehaviorType(SurrenderBehavior::kType);
}

bool HumanAI::HasSurrendered() const
{
    return mMood.mSurrenderState == AgentMood::kGivenUp;
}

bool HumanAI::IsOutOfAction() const
{
    return HasSurrendered() && !HasBehaviorType(FleeBehavior::kType);
}

bool HumanAI::IsHarmless() const
{
    return HasSurrendered() && !mCombat->IsFiring();
}

bool HumanAI::KeepsQuiet() const
{
    return IsCaptive() || HasSurrendered();
}

bool HumanAI::IsAtEase() const
{
    return IsAlive() && !IsPlayer() && !IsCaptive() && !Is(ActorSide::Hostage) &&
           mSimHuman->mState.mControls.mAlertness < Alertness::kCombat;
}

bool HumanAI::IsThrowing() const
{
    const Behavior* const grenade = mBehaviors.FindCurrent(ThrowGrenadeBehavior::kType);
    return grenade && (!static_cast<const ThrowGrenadeBehavior*>(grenade)->HasThrown() ||
                       IsMotionActive(HumanMotionSlot::kUseItem));
}

bool HumanAI::RunsFromGrenade() const
{
    const Behavior* const order = mFireTeam ? mFireTeam->mBehaviors.GetCurrent() : nullptr;
    return order && order->GetType() == GrenadeOrderBehavior::kType &&
           IsCurrentBehaviorType(LocationBehavior::kType) &&
           static_cast<const GrenadeOrderBehavior*>(order)->HasThrown();
}

bool HumanAI::IsHeld() const
{
    return IsCurrentBehaviorType(CaptiveBehavior::kType) &&
           !static_cast<const CaptiveBehavior*>(mBehaviors.GetCurrent())->IsFreed();
}

bool HumanAI::KeepsCrouchMode() const
{
    const Behavior* const team = mFireTeam ? mFireTeam->mBehaviors.GetCurrent() : nullptr;
    const Behavior* const own = mBehaviors.GetCurrent();
    return (!team || team->KeepsCrouchMode()) && (!own || own->KeepsCrouchMode());
}

bool HumanAI::IsLeaning() const
{
    return mSimHuman && (mSimHuman->mState.mControls.mKeys & kPeekKeys) != 0;
}

bool HumanAI::CanAct() const
{
    return IsFit() && !IsOnLadder();
}

bool HumanAI::IsFit() const
{
    const Behavior* const current = mBehaviors.GetCurrent();
    return !HasSurrendered() && IsAlive() && mSimHuman->mState.mControls.mAlertness != Alertness::kGivenUp &&
           (!current || current->GetPriority() != Behavior::kOutOfAction);
}

bool HumanAI::IsInAITeam() const
{
    return mFireTeam && mFireTeam->mAILed;
}

BFVector3 HumanAI::GetEyePosition() const
{
    constexpr float kStandingEyes = 1.4f, kLowEyes = 0.8f;
    const bool isLow = mSimHuman && mSimHuman->GetStance() != kStanding;
    return mFeetPosition + BFVector3{0, 0, isLow ? kLowEyes : kStandingEyes};
}

CoverPlace HumanAI::GetCoverPoint() const
{
    const HumanCover* const cover = mSimHuman ? &mSimHuman->mCover : nullptr;
    return cover && cover->mRoom && cover->mPoint != HumanCover::kNoPoint
               ? CoverPlace(cover->mRoom, cover->mRoom->GetCoverPoint(cover->mPoint))
               : CoverPlace();
}

bool HumanAI::IsSettledAtCoverPoint() const
{
    return mSimHuman && mSimHuman->mCover.mIsHeld;
}

// Prefers suppressed weapons while the team is to hold its fire.
int HumanAI::GetCombatWeaponPreference() const
{
    const bool isQuiet = mFireTeam && mFireTeam->mSecondaryMode == FireTeamAI::kHoldFire &&
                         mBody.mPendingWeaponPreference != HumanAIInventory::kSuppressed;
    return isQuiet ? HumanAIInventory::kSuppressed : HumanAIInventory::kAnyWeapon;
}

BFVector3 HumanAI::GetThreatPoint() const
{
    constexpr float kAhead = 10;
    if (const SimHuman* const threat = mAwareness->GetPrimaryThreat()) {
        return threat->GetTargetPoint();
    }
    if (const Awareness* const contact = mAwareness->GetContact(0)) {
        return contact->mPosition;
    }
    const CoverPlace cover = GetCoverPoint();
    return mPosition + (cover ? cover.GetFacing() : mForward) * kAhead;
}
