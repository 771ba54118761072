// Movements and actions that an agent requests, and how they reach its human.
#include "code/ai/agent/CombatController.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/Behavior.h"
#include "code/simulation/human/Alertness.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/human/SimHumanStateUpdate.h"
#include "code/simulation/items/Firearm.h"
#include "code/simulation/motion/HumanMotionControlMixer.h"
#include "common/code/framework/BFClockMgr.h"

#include <algorithm>
#include <cmath>

namespace {

bool IsInUse(const Item* item)
{
    return item && item->IsInUse();
}

} // namespace

void HumanAI::PrepareControls()
{
    if (!FindHuman()) {
        return;
    }
    const std::uint32_t alertness = mControls.mAlertness;
    mControls = mSimHuman->mState.mControls;
    if (std::exchange(mBody.mIsAlarmed, false)) { // since the last update, as when a teammate is shot
        mControls.mAlertness = alertness;
    }
    mControls.mForwardAxis = mControls.mSideAxis = 0;
    mControls.mSpeedFactor = 1;
    mControls.mEvents = 0;
    mControls.mKeysSet = mControls.mKeysCleared = 0;
    SetMotionRate(MotionManager::kFrameRate);
    Lean(0);
    StopFire();
    ReleaseTrigger();
}

bool HumanAI::IsMotionActive(HumanMotionSlot slot) const
{
    return mSimHuman && mSimHuman->mMixer && mSimHuman->mMixer->IsControllerActive(slot);
}

bool HumanAI::IsBusyWithWeapon() const
{
    return IsMotionActive(HumanMotionSlot::kHolster) || IsMotionActive(HumanMotionSlot::kDraw) ||
           IsMotionActive(HumanMotionSlot::kReload);
}

void HumanAI::SetPace(int pace)
{
    if (!mBody.mPaceLocked) {
        mBody.mPace = pace;
    }
}

void HumanAI::SetLastingPace(int pace)
{
    if (!mBody.mPaceLocked) {
        mBody.mSavedPace = pace;
        mCombat->SetPaceAfterFight(pace);
    }
}

void HumanAI::SetMotionRate(float framesPerSecond)
{
    if (mSimHuman->mMixer) {
        mSimHuman->mMixer->GetManager().SetTimeScale(framesPerSecond);
    }
}

void HumanAI::SetStance(std::uint32_t stance, float delay)
{
    mBody.mStanceAfterDucking = stance;
    if (stance == mBody.mStance || (mMood.mTakingCover && stance != kCrouched && KeepsCrouchMode())) {
        return;
    }
    mBody.mStanceTime = BFClockMgr::Get()->GetTime() + delay;
    if (!mBody.mStanceLocked) {
        mBody.mStance = stance;
    }
}

void HumanAI::SetAlertness(std::uint32_t level)
{
    if (mBody.mAlertnessLocked || !mSimHuman) {
        return;
    }
    if (level >= Alertness::kWary && mSimHuman->GetStance() == kProne && !IsHeld()) {
        SetStance(kStanding);
    }
    if (Alertness::IsCombat(level)) {
        const bool isFrightened = Is(ActorSide::Hostage) && level == Alertness::kUnderFire;
        level = isFrightened || mMood.mSuppressionStage == AgentMood::kTerrified ? Alertness::kUnderFire
                                                                                 : Alertness::kCombat;
    }
    mControls.mAlertness = level;
    mBody.mIsAlarmed = true;
}

void HumanAI::RelaxAlertness()
{
    if (mSimHuman && mControls.mAlertness < Alertness::kWary) {
        SetAlertness(Alertness::kWary);
    }
}

void HumanAI::CallToArms()
{
    const bool isLedByMission = mAIDisabled || !mAwarenessEnabled;
    if (mSimHuman && !isLedByMission && mSimHuman->mState.mControls.mAlertness != Alertness::kGivenUp) {
        SetAlertness(Alertness::kCombat);
    }
}

void HumanAI::ChangeMotionClass(std::int32_t side, float pause)
{
    mSimHuman->SetMotionClass(std::uint32_t(side));
    mBody.mNextReadyCheckTime = BFClockMgr::Get()->GetTime() + pause;
}

void HumanAI::SwapMotionClass()
{
    constexpr float kPause = 2;
    const std::int32_t other = mCharacterClass == 0 ? 1 : 0;
    if (std::int32_t(mSimHuman->mRole.mMotionClass) == other) {
        RestoreMotionClass();
    } else {
        ChangeMotionClass(other, kPause);
    }
}

void HumanAI::RestoreMotionClass()
{
    constexpr float kPause = 1;
    if (std::int32_t(mSimHuman->mRole.mMotionClass) != mCharacterClass) {
        ChangeMotionClass(mCharacterClass, kPause);
    }
}

void HumanAI::Push(float forward, float right)
{
    if (!mWay.mGivingWay) {
        mControls.mForwardAxis = forward != 0 ? forward : mControls.mForwardAxis;
        mControls.mSideAxis = right != 0 ? right : mControls.mSideAxis;
    }
}

bool HumanAI::MoveToward(const BFVector3& point)
{
    constexpr float kThere = 0.1f;
    const BFVector3 way = {point.x - mFeetPosition.x, point.y - mFeetPosition.y, 0};
    const auto choose = [](float distance) {
        return distance > kThere ? 1.0f : distance < -kThere ? -1.0f : 0.0f;
    };
    const float forward = choose(way.Dot(mForward)), left = choose(way.Dot(mSideAxis));
    Push(forward, -left);
    return forward != 0 || left != 0;
}

void HumanAI::StepToward(const BFVector3& point, bool isForced)
{
    BFVector3 way = point - mFeetPosition;
    if (IsPlayer()) { // the player's view must be level when the scene ends
        way.z = 0;
    }
    if (mLook.mLookPriority <= AgentLook::kStep) {
        SetLookDirection(way.GetNormalized(), AgentLook::kStep);
    }
    if (!mWay.mGivingWay || isForced) {
        way.z = 0;
        way.Normalize();
        mControls.mForwardAxis = way.Dot(mForward);
        mControls.mSideAxis = -way.Dot(mSideAxis); // positive values move right
    }
}

void HumanAI::MoveForwardWhenFacing(const BFVector3& point)
{
    if (FaceToward(point, true)) {
        MoveForward();
    }
}

void HumanAI::MoveBackWhenFacing(const BFVector3& point)
{
    if (FaceToward(point, true)) {
        MoveBack();
    }
}

void HumanAI::PressTrigger()
{
    const bool isInUse = IsInUse(mSimHuman->mInventory.GetCurrentItem());
    mControls.NoteEvent(isInUse ? 0 : kEventUseItem, kEventUseItem | kEventReleaseItem);
}

void HumanAI::ReleaseTrigger()
{
    const bool isInUse = IsInUse(mSimHuman->mInventory.GetCurrentItem());
    mControls.NoteEvent(isInUse ? kEventReleaseItem : 0, kEventUseItem | kEventReleaseItem);
}

void HumanAI::UseItem()
{
    const bool isInUse = IsInUse(mSimHuman->mInventory.GetSelectedItem());
    mControls.NoteEvent(isInUse ? 0 : kEventFire, kEventFire | kEventStopFire);
}

void HumanAI::FireAt(const BFVector3& point)
{
    mSimHuman->mChances.mAimPoint = point;
    UseItem();
}

void HumanAI::StopFire()
{
    const bool isInUse = IsInUse(mSimHuman->mInventory.GetSelectedItem());
    mControls.NoteEvent(isInUse ? kEventStopFire : 0, kEventFire | kEventStopFire);
}

// Cancels shots at anything that the person doesn't face, as when dazed, and shots into friends. When
// shooting at a lock, OpenDoorBehavior checks the line of fire itself.
void HumanAI::CheckShot()
{
    constexpr float kAhead = kBFPi / 6, kFriendRadius = 0.5f;
    const Item* const weapon = mSimHuman->mInventory.GetSelectedItem();
    const bool fires =
        (mControls.mEvents & kEventFire) != 0 || (IsInUse(weapon) && !(mControls.mEvents & kEventStopFire));
    const bool mustFire = std::exchange(mInteraction.mMustFire, false);
    if (!fires || mustFire || mInteraction.mIsAtDoor) {
        return;
    }
    const BFVector3& aim = mSimHuman->mChances.mAimPoint;
    // Measured from the same point as in RequestLookAt, as leaning moves the eyes.
    const float aside = GetTurn(YawOf(mSimHuman->GetViewDirection()), YawOf(aim - GetEyePosition()));
    if (std::abs(aside) > kAhead || FindFriendInLineOfFire(aim, kFriendRadius)) {
        StopFire();
    }
}

void HumanAI::PressUse(std::int32_t object)
{
    mControls.mEvents |= kEventAction;
    mControls.mActionTarget = object;
}

void HumanAI::RequestReload()
{
    if (!IsMotionActive(HumanMotionSlot::kReload)) {
        mControls.mEvents |= kEventReload;
    }
}

void HumanAI::CycleFireMode()
{
    if (!IsOnLadder()) {
        mControls.mEvents |= kEventFireMode;
    }
}

void HumanAI::Lean(int side)
{
    const int wanted = side < 0 ? kKeyPeekLeft : side > 0 ? kKeyPeekRight : 0;
    const int held = mControls.mKeys & kPeekKeys;
    mControls.mKeysSet = std::uint16_t(wanted & ~held);
    mControls.mKeysCleared = std::uint16_t(held & ~wanted);
    const bool hasChanged = wanted != held;
    mControls.NoteEvent(hasChanged ? kEventKeysSet : 0, kEventKeysSet);
}

void HumanAI::LeanToNegativeSide()
{
    Lean(-1);
}

void HumanAI::LeanToPositiveSide()
{
    Lean(1);
}

void HumanAI::RaiseWeapon()
{
    constexpr float kHold = 2;
    mBody.mWeaponRaised = true;
    mBody.mWeaponRaiseTimer = std::max(mBody.mWeaponRaiseTimer, kHold);
}

void HumanAI::ApplyPace()
{
    constexpr float kMargin = 0.01f; // else rounding turns diagonal running into walking
    const float length = std::hypot(mControls.mForwardAxis, mControls.mSideAxis);
    if (IsNearlyZero(length)) {
        return;
    }
    const float speed = mBody.mPace == AgentBody::kSprint ? kSprintAxis
                        : mBody.mPace == AgentBody::kRun  ? kRunAxis
                                                          : kWalkAxis;
    mControls.mForwardAxis *= (speed + kMargin) / length;
    mControls.mSideAxis *= (speed + kMargin) / length;
}

// Has the same effect as if a player had pressed the keys.
void HumanAI::SendControls()
{
    mBody.mIsAlarmed = false;
    SimHumanStateUpdate wishes;
    if (wishes.ComputeForAgent(mControls, mSimHuman->mState)) {
        wishes.ApplyAsInput();
    }
}
