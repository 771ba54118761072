// Turns messages to people into motions: each event starts or ends a slot.
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/camera/SimCamera.h"
#include "code/simulation/human/Gesture.h"
#include "code/simulation/human/SimHumanMessages.h"
#include "code/simulation/items/HandHeldItem.h"
#include "code/simulation/motion/FPWMotionControlMixer.h"
#include "code/simulation/motion/HumanMotionControlMixer.h"
#include "code/simulation/motion/MotionStateHandler.h"
#include "common/code/ui/OzeUIDataMgr.h"

using enum HumanMotionSlot;

namespace {

void HandleMotionMessage(SimHuman& human, const BFGameMessage& message)
{
    if (human.mMixer && human.mMixer->HasMotions()) {
        human.mMixer->HandleMessage(message);
    }
    const OzeSimulationMgr* const simulation = OzeSimulationMgr::Get();
    for (std::size_t view = 0; simulation && view < OzeUIDataMgr::kMostViews; ++view) {
        if (SimCamera* const camera = simulation->GetCamera(view); camera && camera->GetHuman() == &human) {
            camera->GetWeaponView().HandleMessage(message); // for the first-person arms
        }
    }
}

void HandleHitReport(SimHuman& human, const BFGameMessage& message)
{
    std::int32_t id = -1;
    ImpulseInfo push;
    if (human.mMixer &&
        message.Read(id, push.mSource, push.mForce, push.mPoint, push.mDirection, push.mPart)) {
        human.mMixer->ApplyHit(push);
    }
}

void PlayBodyMotion(SimHuman& human, const BFGameMessage& message)
{
    std::int32_t id = -1;
    std::uint16_t motion = 0;
    bool loops = false, isFromEnd = false;
    if (human.mMixer && human.mMixer->HasMotions() && message.Read(id, motion, loops, isFromEnd)) {
        human.mMixer->PlayTopLayerMotion(motion, loops, 0, isFromEnd);
    }
}

constexpr HumanMessageRow kRows[] = {
    {kMsgPlayBodyMotion, PlayBodyMotion},
    {kMsgActionEvent, HandleMotionMessage},
    {kMsgSetGesture, HandleMotionMessage},
    {kMsgSetAlertness, HandleMotionMessage},
    {kMsgStartBodyMotionSlot1, HandleMotionMessage},
    {kMsgSetWeaponRaised, HandleMotionMessage},
    {kMsgZoomChanged, HandleMotionMessage},
    {kMsgShowWeaponInHand, HandleMotionMessage},
    {kMsgShowItemInHand, HandleMotionMessage},
    {kMsgDamage, HandleMotionMessage},
    {kMsgHitReport, HandleHitReport},
};

} // namespace

std::span<const HumanMessageRow> GetHumanMotionMessages()
{
    return kRows;
}

void HumanMotionControlMixer::HandleMessage(const BFGameMessage& message)
{
    ReadFacts();
    if (mFacts.mIsDead) {
        return;
    }
    bool isOn = false;
    message.Get(1, isOn);
    switch (message.GetID()) {
    case kMsgActionEvent:
        HandleActionEvent(message);
        break;
    case kMsgSetGesture:
        if (mFacts.mGesture == Gesture::kNone) {
            SetControllerActive(std::size_t(kGesture), false);
        } else if (IsControllerActive(kClimb) || IsTurningRound() || !Begin(kGesture)) {
            mHuman.Tell(kMsgSetGesture, Gesture::kNone);
        }
        break;
    case kMsgSetAlertness:
        HandleAlertness();
        break;
    case kMsgStartBodyMotionSlot1:
        BeginQuickTurn(message.GetTimeStamp());
        break;
    case kMsgSetWeaponRaised:
        RaiseWeapon(isOn);
        break;
    case kMsgZoomChanged: // players have already raised the weapon and may fire at once
        SetControllerActive(std::size_t(kRaise), false);
        SetWeaponRaised(isOn);
        break;
    case kMsgShowWeaponInHand:
        ShowWeapon(isOn);
        break;
    case kMsgShowItemInHand:
        ShowItem(isOn);
        break;
    case kMsgDamage:
        if (!mFacts.mRunsFromHit && MayReel()) { // people running away from the shot run on
            Begin(kDamage);
        }
        break;
    default:
        break;
    }
}

bool HumanMotionControlMixer::Begin(HumanMotionSlot slot)
{
    const auto number = std::size_t(slot);
    ReadFacts();
    if (FindForbidding(number) != kAllowed || AssignMotionStates(number) == MotionController::Handlers{}) {
        return false;
    }
    SetControllerActive(number, true);
    for (std::size_t later = number + 1; later < kHumanMotionSlotCount; ++later) {
        if (GetController(number).Forbids(later)) {
            SetControllerActive(later, false);
        }
    }
    return true;
}

// A hit or stun covers the body's motion, so the new heading would come as a leap. If the message was
// delayed, later updates have already begun to turn the replica.
void HumanMotionControlMixer::BeginQuickTurn(float time)
{
    constexpr float kLate = 0.4f;
    mChange = MotionFacts::Change::Turn;
    if (!mHuman.IsDoing({kDamage, kTurn, kManipulate}) && !mFacts.Has(kKeyClimb) && !mHuman.mSeat.IsTaken() &&
        !mHuman.HasUpdateSince(time + kLate) && Begin(kTurn)) {
        GetController(std::size_t(kTurn)).Update(); // at once: a hit in the same frame must break it off
    }
}

void HumanMotionControlMixer::HandleActionEvent(const BFGameMessage& message)
{
    constexpr std::size_t kValue = 2;
    std::int32_t event = 0, target = -1;
    std::uint16_t keys = 0;
    message.Get(1, event);
    switch (event) {
    case kEventUseItem:
        if (mFacts.mItem && mFacts.mIsItemInUse) {
            Begin(kUseItem);
        }
        break;
    case kEventReleaseItem:
        if (mFacts.mThrows) {
            Begin(kUseItem);
        }
        break;
    case kEventSwitchWeapon:
        if (mHuman.GetOtherWeapon() != Inventory::kNoSlot && !BeginAfterShot(kHolster)) {
            mHuman.TakeOtherWeapon();
        }
        break;
    case kEventItemFinished:
        SetControllerActive(std::size_t(kHolster), false);
        DrawWeapon();
        break;
    case kEventReload:
        if (!mHuman.CanReload()) {
            break;
        }
        if (!BeginAfterShot(kReload)) {
            mHuman.FinishReload();
        }
        break;
    case kEventFire:
        if (IsControllerActive(kFire)) {
            mFire->PullTrigger();
        } else if (!mIsHeld) {
            Begin(kFire);
        }
        break;
    case kEventStopFire:
        mFire->ReleaseTrigger();
        break;
    case kEventKeysSet:
        if (message.Get(kValue, keys) && (keys & kKeyClimb) != 0) {
            Begin(kClimb);
        }
        break;
    case kEventKeysCleared:
        if (message.Get(kValue, keys) && (keys & kKeyClimb) != 0) {
            SetControllerActive(std::size_t(kClimb), false);
        }
        break;
    case kEventStance:
        mChange = MotionFacts::Change::Stance;
        if (!mFacts.IsMoving() && !mFacts.Has(kKeyClimb)) { // while moving, the walking motions blend
            Begin(kTurn);
        }
        break;
    case kEventAction:
        message.Get(kValue, target);
        BeginUse(target);
        break;
    case kEventStopAction:
        if (IsControllerActive(kManipulate)) {
            static_cast<ManipulateMotionController&>(GetController(std::size_t(kManipulate))).BreakOff();
        } else if (mHolster->mNext == HolsterMotionController::Next::Work && mHuman.mUse.mObject == -1) {
            mHolster->mNext = HolsterMotionController::Next::SameWeapon;
        }
        break;
    default:
        break;
    }
}

// The weapon may still recoil, or be on its way to or from the eyes: the new motion takes over from there.
bool HumanMotionControlMixer::BeginAfterShot(HumanMotionSlot slot)
{
    SetControllerActive(std::size_t(kFire), false, false);
    if (IsControllerActive(kRaise)) {
        SetWeaponRaised(!mIsWeaponRaised);
        SetControllerActive(std::size_t(kRaise), false);
    }
    return Begin(slot);
}

void HumanMotionControlMixer::BeginUse(std::int32_t target)
{
    const bool isDoor = mFacts.mTarget == MotionFacts::Target::Door,
               isHolstering = IsControllerActive(kHolster);
    if (target == -1 || IsControllerActive(kManipulate) || IsControllerActive(kClimb) ||
        (isDoor && isHolstering)) {
        return;
    }
    if (isDoor) { // one hand is enough
        Begin(kManipulate);
    } else if (isHolstering || BeginAfterShot(kHolster)) {
        mHolster->mNext = HolsterMotionController::Next::Work;
    } else {
        Begin(kManipulate);
    }
}

void HumanMotionControlMixer::DrawWeapon()
{
    if (!Begin(kDraw)) {
        ShowWeapon(true);
    }
}

void HumanMotionControlMixer::HandleAlertness()
{
    mLastAlertness = std::exchange(mAlertness, mHuman.mState.mControls.mAlertness);
    mChange = MotionFacts::Change::Alertness;
    if (mLastAlertness != mAlertness && !mFacts.IsMoving()) {
        Begin(kTurn);
    }
}

void HumanMotionControlMixer::RaiseWeapon(bool on)
{
    if (on == mIsWeaponRaised ||
        mHuman.IsDoing({kClimb, kUseItem, kFire, kHolster, kDraw, kReload, kManipulate}) || !Begin(kRaise)) {
        SetControllerActive(std::size_t(kRaise), false);
        SetWeaponRaised(on); // the arms follow when they are free
    }
}
