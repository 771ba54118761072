// One frame of an agent, step by step.
#include "code/ai/FireTeamAI.h"
#include "code/ai/OzeAIMgr.h"
#include "code/ai/agent/CombatController.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/agent/HumanAIAwareness.h"
#include "code/ai/agent/HumanAIInventory.h"
#include "code/ai/behaviors/agent/CaptiveBehavior.h"
#include "code/ai/behaviors/agent/ClimbLadderBehavior.h"
#include "code/ai/behaviors/agent/FleeBehavior.h"
#include "code/ai/behaviors/agent/LocationBehavior.h"
#include "code/ai/behaviors/agent/ScanBehavior.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/Alertness.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/motion/HumanMotionSlot.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameObjectMgr.h"

void HumanAI::Think()
{
    if (!mThinkEnabled || !mFireTeam || !FindHuman() || !mSimHuman->IsInWorld()) {
        return;
    }
    if (mSimHuman->IsDead()) {
        PostRegionLeft();
        mCombat->Reset();
        ResetBehaviors();
        if (mEscortLeader.IsSet()) { // a hostage: ends the escort
            mEscortLeader = {};
            OzeAIMgr::Get()->BroadcastHumanAIToCompanies(*this);
        }
        return;
    }
    if (mSimHuman->mRole.mActorState == HumanRole::kHeldHostage && mBehaviors.IsEmpty()) {
        mBehaviors.PushFront(MakeBehavior<CaptiveBehavior>());
    }
    StepOutOfSpotlight();
    UpdateStuckTimer();
    RefreshPosition();
    if (!IsPlayer()) {
        UpdateAutoCrouch();
    }
    UpdateFidget();
    UpdateRegion();
    if (!mAIDisabled && mAwarenessEnabled && IsPerceptionDue()) {
        mLastPerceptionTime = BFClockMgr::Get()->GetTime();
        mAwareness->Update();
    }
    UpdateGivingWay();
    UpdateSuppression();
    ShoutAtAssault();
    if (Is(ActorSide::Mercenary)) {
        mFireTeam->SpreadOnce(*this);
    }
    if (IsLedByPlayer()) {
        ResetBehaviors(); // so that nobody waits for the player to carry them out
        mWasAIDriven = false;
        return;
    }
    Act();
    ApplyPace();
    if (!IsPlayer()) { // players control these themselves
        UpdateWeaponRaise();
        UpdateNightVision();
    }
    CheckShot();
    SendControls();
}

void HumanAI::ShoutAtAssault()
{
    if (mFireTeam->mAlertLevel == FireTeamAI::kAlert && mMood.mSurrenderState == 0 &&
        mSimHuman->mState.mControls.mAlertness == Alertness::kWary && mFireTeam->mName.Contains("Assault")) {
        mSimHuman->ArmVoiceEvent14();
    }
}

void HumanAI::RefreshPosition()
{
    constexpr float kStep = 0.1f;
    mPosition = mSimHuman->GetPosition();
    mFeetPosition = mSimHuman->GetFeetPosition();
    mRoom = mSimHuman->GetRoom();
    mForward = mSimHuman->mState.mLife.mFacing;
    mSideAxis = {-mForward.y, mForward.x, 0};
    if (!IsOnLadder() && mSimHuman->mStride.mFallSpeed == 0) { // followers couldn't stand there
        mTrail.Walk(mFeetPosition, mRoom);
    }
    BFVector3 walked = mFeetPosition - mTrail.Get(0).mPoint;
    walked.z = 0;
    if (walked.LengthSquared() > kStep * kStep) {
        mHeading = walked.GetNormalized();
    }
}

// Claims a cover point on arrival, and releases it on leaving.
void HumanAI::UpdateRegion()
{
    constexpr float kNear = 1.2f, kFar = 1.5f; // kFar: once settled there
    if (IsCurrentBehaviorInCover()) {
        return;
    }
    if (const CoverPlace held = GetCoverPoint()) {
        const float reach = IsSettledAtCoverPoint() ? kFar : kNear;
        if (BFVector3::DistanceSquared(held.mPoint->mPosition, mPosition) > reach * reach) {
            PostRegionLeft();
        }
    } else if (mRoom) {
        PostRegionEntered({mRoom, mRoom->FindNearestCover(mFeetPosition, nullptr, kNear)});
    }
}

void HumanAI::UpdateGivingWay()
{
    mWay.mGivingWay = UpdateGiveWay();
    if (mWay.mGivingWay && !mWay.mWasGivingWay) {
        mBody.mSavedPace = mBody.mPace;
        mBody.mPace = AgentBody::kWalk;
    } else if (!mWay.mGivingWay && mWay.mWasGivingWay) {
        mBody.mPace = mBody.mSavedPace;
        if (!IsOnLadder()) {
            FindWayAnew();
        }
    }
    mWay.mWasGivingWay = mWay.mGivingWay;
}

// The agent's own decisions, while no player controls the human.
void HumanAI::Act()
{
    constexpr float kForgets = 30;
    if (mSimHuman->mRole.mActorState == HumanRole::kLedHostage) {
        FollowEscort();
    }
    if (!mWasAIDriven) {
        mWasAIDriven = true;
        TakeOver();
    }
    if (!mAIDisabled) {
        ConsiderSurrender();
    }
    if (BFClockMgr::Get()->GetTime() > mBody.mStanceTime && !IsMotionActive(HumanMotionSlot::kTurn)) {
        mControls.mStance = mBody.mStance;
        mBody.mStanceChanged |= mSimHuman->GetStance() != mBody.mStance;
    }
    mMood.mCaptive |= mFireTeam->mAILed && !HasWeapon();
    if (!mMood.mCaptive && !mAIDisabled) {
        const SimHuman* const stimulus = BFGameObjectMgr::Find<SimHuman>(GetRecentStimulusSource(kForgets));
        mStimulusSourceId = stimulus && !stimulus->IsDead() ? mStimulusSourceId : AgentLink::kNobody;
        UpdateCoverPeek();
        ReactToTarget(nullptr);
    }
    CheckLineOfFire();
    mInventory->Update();
    LeaveLadder();
    mBehaviors.ProcessAgent(*this);
    FightOn();
    if (mLook.mRescanRequested && HasTurn(kScanTurns)) {
        ScanForOpening();
    }
    TurnLook();
    TurnBody();
    IdleScan();
    mLook.mSmoothTurn = true;
    ApplyPendingWeaponPreference();
}

// An agent that gets another task on a ladder must climb off first, or it would never leave the ladder.
void HumanAI::LeaveLadder()
{
    if (IsOnLadder() && !mSimHuman->mState.mControls.mIsOnRope &&
        !mBehaviors.FindCurrent(ClimbLadderBehavior::kType)) {
        const float middle = (mSimHuman->mClimb.mBottom + mSimHuman->mClimb.mTop) / 2;
        mBehaviors.PushFront(ClimbLadderBehavior::Off(mPosition.z > middle));
    }
}

void HumanAI::FightOn()
{
    if (IsOutOfAction()) {
        if (!std::exchange(mMood.mCaptive, true)) { // in older saved games, they fought on
            ResetBehaviors();
            GiveUp();
        }
        // While reeling from a hit, people cling to the gun in their hands, but must not draw one.
        if (!IsMotionActive(HumanMotionSlot::kDamage) || !mSimHuman->mInventory.GetSelectedWeapon()) {
            PutWeaponAway();
        }
        mCombat->mEngaged = false;
    }
    if (mCombat->IsEngaged() && RunsFromGrenade()) { // else they would walk backwards, facing the enemy
        mCombat->Reset();
        SetPace(AgentBody::kRun);
    }
    const bool isFleeing = IsCurrentBehaviorType(FleeBehavior::kType) &&
                           !static_cast<const FleeBehavior*>(mBehaviors.GetCurrent())->FiresBack();
    if (mCombat->IsEngaged() && !mInteraction.mIsAtDoor && !mInteraction.mIsThrowing && !IsOnLadder() &&
        !isFleeing && !IsCurrentBehaviorType(ScanBehavior::kType)) {
        mCombat->Update();
        RaiseWeapon();
    }
    if (!mCombat->IsEngaged()) {
        mCombat->Reset();
    }
}

void HumanAI::UpdateWeaponRaise()
{
    if (mAwareness->GetContactCount() > 0) {
        RaiseWeapon();
    } else {
        mBody.mWeaponRaiseTimer -= BFClockMgr::Get()->GetFrameTime();
        mBody.mWeaponRaised &= mBody.mWeaponRaiseTimer >= 0;
    }
    if (mBody.mWeaponRaised != mBody.mIsRaiseTold) {
        mBody.mIsRaiseTold = mBody.mWeaponRaised;
        mSimHuman->SendMessage25(mBody.mWeaponRaised);
    }
}

// Agents use night vision outdoors at night, and indoors where it is dark. Flashes dazzle for longer with it.
void HumanAI::UpdateNightVision()
{
    constexpr float kDark = 0.4f;
    const OzeSimulationMgr* const simulation = OzeSimulationMgr::Get();
    const bool isDark =
        mRoom && mRoom->mIsOutdoor && simulation ? simulation->IsNight() : mSimHuman->GetLightLevel() < kDark;
    const bool isWorn = isDark && HasNightVisionItem();
    if (isWorn != std::exchange(mBody.mNightVision, isWorn)) {
        mSimHuman->mVision.mMode = isWorn ? HumanVision::kNight : HumanVision::kNone;
    }
}

// Spreads costly checks over several frames.
bool HumanAI::HasTurn(int period) const
{
    return (mFireTeam->mUpdateCount + mSimHumanId) % period == 0;
}
