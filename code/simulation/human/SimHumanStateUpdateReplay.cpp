// Turns an update back into messages: those that the person received on the owner's machine, or the key
// presses of a player who would do the same.
#include "code/simulation/human/HumanClimb.h"
#include "code/simulation/human/SimHumanStateUpdate.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/OzeMessageMgr.h"

template <class... Values> void SimHumanStateUpdate::Tell(std::uint16_t id, const Values&... values) const
{
    PostToLocalSlot(id, mObjectID, values...);
}

template <class... Values> void SimHumanStateUpdate::Press(std::uint16_t id, const Values&... values) const
{
    PostMessageToTeamMask0(kPlayersTeam, id, mObjectID, values...);
}

void SimHumanStateUpdate::ApplyAsMessages() const
{
    const HumanControls& c = mControls;
    if ((mParts & kEvents) != 0) {
        ReplayEvents();
    }
    if ((mParts & kPlace) != 0) {
        Tell(kMsgSetBodyYaw, c.mBodyYaw);
        Tell(kMsgSetAimYaw, c.mAimYaw);
        Tell(kMsgSetAimPitch, c.mAimPitch);
        Tell(kMsgSetPosition, c.mPosition, c.mRoom, true);
    }
    if ((mParts & kAxes) != 0) {
        Tell(kMsgSetForwardAxis, c.mForwardAxis);
        Tell(kMsgSetSideAxis, c.mSideAxis);
    }
    TellManner();
}

void SimHumanStateUpdate::TellManner() const
{
    const HumanControls& c = mControls;
    if ((mParts & kSpeedFactor) != 0) {
        Tell(kMsgSetSpeedFactor, c.mSpeedFactor);
    }
    if ((mParts & kGesture) != 0) {
        Tell(kMsgSetGesture, c.mGesture);
    }
    if ((mParts & kAlertness) != 0) {
        Tell(kMsgSetAlertness, c.mAlertness);
    }
}

void SimHumanStateUpdate::ReplayEvents() const
{
    static constexpr HumanEvent kOrder[] = {
        kEventSwitchItem,  kEventUseItem,   kEventReleaseItem, kEventSwitchWeapon, kEventItemFinished,
        kEventReload,      kEventFireMode,  kEventFire,        kEventStopFire,     kEventOpenDoor,
        kEventStopOpening, kEventCloseDoor, kEventStopClosing, kEventThrow,        kEventKeysCleared,
        kEventKeysSet,     kEventStance,    kEventAction,      kEventStopAction,   kEventMotionRequest};
    const HumanControls& c = mControls;
    for (const HumanEvent event : kOrder) {
        if ((c.mEvents & event) == 0) {
            continue;
        }
        const auto replay = [this, event](const auto&... values) {
            Tell(kMsgActionEvent, std::int32_t(event), values...);
        };
        switch (event) {
        case kEventFireMode:
            replay(c.mFireMode);
            break;
        case kEventThrow:
            replay(c.mThrowKind, c.mThrowPoint, c.mThrowDirection);
            break;
        case kEventKeysCleared:
            replay(c.mKeysCleared);
            break;
        case kEventKeysSet:
            replay(c.mKeysSet);
            break;
        case kEventStance:
            replay(c.mStance);
            break;
        case kEventAction:
            replay(c.mActionTarget);
            break;
        case kEventMotionRequest:
            // Each step of a climb starts with the owner's heading. Hanging on doesn't: the replica may still
            // be getting on, and only that motion turns it.
            if (c.mMotionRequest != kHangOn) {
                Tell(kMsgSetBodyYaw, c.mBodyYaw);
                Tell(kMsgSetAimYaw, c.mAimYaw);
            }
            replay(c.mMotionRequest);
            break;
        default:
            replay();
        }
    }
}

void SimHumanStateUpdate::ApplyAsInput() const
{
    const HumanControls& c = mControls;
    if ((mParts & kEvents) != 0) {
        PressEvents();
    }
    if ((mParts & kPlace) != 0) {
        Tell(kMsgTurnBody, c.mBodyYaw);
        Tell(kMsgLookYaw, c.mAimYaw);
        Tell(kMsgLookPitch, c.mAimPitch);
    }
    if ((mParts & kAxes) != 0) {
        Tell(kMsgAxisForward, c.mForwardAxis);
        Tell(kMsgAxisSide, c.mSideAxis);
    }
    TellManner();
    if ((mParts & kSlots) != 0 && c.mWeapon != HumanControls::kSameSlot) {
        SendMessageToTeamMask1(kPlayersTeam, kMsgSelectWeapon, mObjectID, c.mWeapon);
    }
    if ((mParts & kSlots) != 0 && c.mItem != HumanControls::kSameSlot) {
        SendMessageToTeamMask1(kPlayersTeam, kMsgSelectItem, mObjectID, c.mItem);
    }
}

void SimHumanStateUpdate::PressEvents() const
{
    struct Row {
        HumanEvent event;
        std::uint16_t key;
        bool isPressed;
    };
    static constexpr Row kRows[] = {{kEventSwitchItem, kMsgToggleItem, true},
                                    {kEventUseItem, kMsgUseItem, true},
                                    {kEventReleaseItem, kMsgUseItem, false},
                                    {kEventSwitchWeapon, kMsgToggleWeapon, true},
                                    {kEventReload, kMsgReload, true},
                                    {kEventFireMode, kMsgSwitchFireMode, true},
                                    {kEventFire, kMsgFireWeapon, true},
                                    {kEventStopFire, kMsgFireWeapon, false},
                                    {kEventStopAction, kMsgPerformAction, false},
                                    {kEventOpenDoor, kMsgSmoothOpenDoor, true},
                                    {kEventStopOpening, kMsgSmoothOpenDoor, false},
                                    {kEventCloseDoor, kMsgSmoothCloseDoor, true},
                                    {kEventStopClosing, kMsgSmoothCloseDoor, false}};
    const HumanControls& c = mControls;
    for (const Row& row : kRows) {
        if ((c.mEvents & row.event) != 0) {
            Press(row.key, row.isPressed);
        }
    }
    if ((c.mEvents & kEventThrow) != 0) { // SimHumanState turns it into an event for all machines
        Tell(kMsgThrowItem, std::uint32_t(c.mThrowKind), c.mThrowPoint, c.mThrowDirection);
    }
    PressKeys();
    if ((c.mEvents & kEventStance) != 0) {
        Press(c.mStance == kStanding ? kMsgStanceUp : kMsgStanceDown, true);
    }
    if ((c.mEvents & kEventAction) != 0) {
        Press(kMsgPerformAction, true, c.mActionTarget);
    }
}

void SimHumanStateUpdate::PressKeys() const
{
    struct Row {
        HumanKey key;
        std::uint16_t input;
    };
    static constexpr Row kKeys[] = {{kKeyForward, kMsgMoveForward}, {kKeyBackward, kMsgMoveBackward},
                                    {kKeyLeft, kMsgStepLeft},       {kKeyRight, kMsgStepRight},
                                    {kKeyPeekLeft, kMsgPeekLeft},   {kKeyPeekRight, kMsgPeekRight}};
    const HumanControls& c = mControls;
    for (const bool isPressed : {false, true}) {
        const std::uint16_t keys = isPressed ? c.mKeysSet : c.mKeysCleared;
        for (const Row& row : kKeys) {
            if ((keys & row.key) != 0) {
                Press(row.input, isPressed);
            }
        }
    }
    if ((c.mKeysSet & kSpeedSlow) != 0) {
        Press(kMsgMoveSlow, true);
    } else if ((c.mKeysSet & kSpeedFast) != 0) {
        Press(kMsgMoveFast, true);
    } else if ((c.mKeysSet & kSpeedKeys) != 0) {
        Press(kMsgRun, (c.mKeysSet & kSpeedRun) != 0);
    }
}
