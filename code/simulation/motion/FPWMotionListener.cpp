// Turns the player's actions into motions of the first-person arms.
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/items/Firearm.h"
#include "code/simulation/items/HandHeldItem.h"
#include "code/simulation/motion/FPWMotionControlMixer.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/OzeMessageMgr.h"

using enum ViewMotionSlot;

void FPWMotionControlMixer::HandleMessage(const BFGameMessage& message)
{
    if (message.GetID() == kMsgActionEvent) {
        HandleActionEvent(message);
    } else if (message.GetID() == kMsgZoomChanged) {
        HandleZoom(message);
    }
}

void FPWMotionControlMixer::HandleActionEvent(const BFGameMessage& message)
{
    std::int32_t event = 0;
    message.Get(1, event);
    ReadFacts();
    const auto* const human = BFGameObjectMgr::Find<SimHuman>(mHuman);
    if (!human || mFacts.mIsDead) {
        return;
    }
    switch (event) {
    case kEventUseItem:
        if (mFacts.mItem == ItemClass::Ram && human->IsDoing(HumanMotionSlot::kUseItem) &&
            !IsBusy({kLower, kRaiseRam, kUseRam, kLowerRam})) {
            SetControllerActive(std::size_t(kFromSight), false, false); // goes down straight from the sight
            StartController(kLower, true);
        }
        break;
    case kEventReleaseItem:
        if (mFacts.mThrows) {
            SetControllerActive(std::size_t(kReady), false); // the last throw may not have ended yet
            StartController(kReady, true);
        }
        break;
    case kEventSwitchWeapon:
        if (human->GetOtherWeapon() != Inventory::kNoSlot) {
            StartController(kHolster, true);
        }
        break;
    case kEventItemFinished: // the next frame shows the other weapon
        SetControllerActive(std::size_t(kHolster), false);
        break;
    case kEventReload:
        if (human->CanReload()) {
            StartFire(false, false);
            SetControllerActive(std::size_t(kToSight), false, false); // the gun still finishes coming up
            StartController(kReload, true);
        }
        break;
    case kEventFire: // the gun is ready by now, even if these motions haven't ended
        for (const ViewMotionSlot slot : {kReload, kReady, kRaise}) {
            SetControllerActive(std::size_t(slot), false);
        }
        StartFire(true, true);
        break;
    case kEventStopFire:
        SetControllerActive(std::size_t(kFireOn), false);
        break;
    default:
        break;
    }
}

void FPWMotionControlMixer::HandleZoom(const BFGameMessage& message)
{
    bool isOn = false;
    if (!message.Get(1, isOn) || isOn == mIsAimed) {
        return;
    }
    mIsAimed = isOn;
    ReadFacts();
    StartController(isOn ? kToSight : kFromSight, true);
}
