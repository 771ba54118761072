// Keys, axes and the AI's wishes. They only lead to requests, which SimHumanState records.
#include "code/main/OzeRulesMgr.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/camera/SimCamera.h"
#include "code/simulation/human/HumanConstants.h"
#include "code/simulation/human/SimHumanMessages.h"
#include "code/simulation/motion/HumanMotionControlMixer.h"
#include "code/simulation/motion/MotionStateHandler.h"
#include "code/sound/GameSounds.h"
#include "common/code/core/BFMath.h"
#include "common/code/framework/BFBaseOptions.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/simcore/BFFilterWord.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>
#include <cmath>

namespace {

bool MovesCamera(const SimHuman& human) // keys then steer the flying camera, not the player
{
    return human.IsLocalPlayerControlled() && SimCamera::IsFlying();
}

bool CanMove(const SimHuman& human)
{
    const bool isInScene = OzeSimulationMgr::IsInScene(); // scenes may move a scoped player
    return (!human.mView.mIsScoped || isInScene) && human.mVision.mMode != HumanVision::kCamera &&
           !human.mSeat.IsTaken() && !MovesCamera(human);
}

void Move(SimHuman& human, const BFGameMessage& message)
{
    static constexpr std::uint16_t kRequests[] = {kMsgRequestForward, kMsgRequestBackward, kMsgRequestLeft,
                                                  kMsgRequestRight};
    if (CanMove(human)) {
        human.Request(kRequests[message.GetID() - kMsgMoveForward], IsPressed(message));
    }
}

void Peek(SimHuman& human, const BFGameMessage& message)
{
    if (!human.mSeat.IsTaken() && !MovesCamera(human)) {
        human.Request(message.GetID() == kMsgPeekLeft ? kMsgRequestPeekLeft : kMsgRequestPeekRight,
                      IsPressed(message));
    }
}

bool CanTurn(const SimHuman& human)
{
    return !MovesCamera(human) && !human.mState.mControls.IsClimbing() &&
           !(human.mMixer && human.mMixer->Blocks(MotionStateHandler::kStopsTurning));
}

void Turn(SimHuman& human, const BFGameMessage& message)
{
    float angle = 0;
    if (!message.Get(1, angle) || !std::isfinite(angle) || !CanTurn(human)) {
        return;
    }
    HumanView& view = human.mView;
    if (message.GetID() == kMsgTurnBody) {
        human.SetBodyYaw(human.mState.mControls.mBodyYaw + angle);
    } else if (message.GetID() == kMsgLookPitch) {
        view.mPitch = std::clamp(view.mPitch + angle, -kMostPitch, kMostPitch);
        human.SetAimPitch(view.mPitch);
    } else {
        view.mYaw = WrapAngle(view.mYaw + angle);
        if (human.IsActiveAndFlagged() && human.mSeat.IsTaken()) { // can't look behind the seat
            const float heading = human.mState.mControls.mBodyYaw;
            view.mYaw = WrapAngle(heading + std::clamp(GetTurn(heading, view.mYaw), -kBFPi / 2, kBFPi / 2));
        }
        human.SetAimYaw(view.mYaw);
    }
}

std::uint32_t ChooseSpeed(const SimHuman& human, float axis, float other)
{
    constexpr float kMargin = 1;
    // For players, only the stronger axis counts.
    const float strength = human.IsLocalPlayerControlled() && !IsNearlyZero(axis)
                               ? std::max(std::abs(axis), std::abs(other))
                               : std::hypot(axis, other);
    const float threshold = BFGameStateMgr::Get()->GetOptions()->mInput.mFastThreshold;
    return strength >= threshold + kMargin ? kSpeedFast : strength >= threshold ? kSpeedRun : kSpeedNormal;
}

void MoveByAxis(SimHuman& human, const BFGameMessage& message)
{
    float value = 0;
    if (!CanMove(human) || !message.Get(1, value) || !std::isfinite(value)) {
        return;
    }
    const bool isForward = message.GetID() == kMsgAxisForward;
    const HumanControls& controls = human.mState.mControls;
    human.Request(kMsgSetSpeed,
                  ChooseSpeed(human, value, isForward ? controls.mSideAxis : controls.mForwardAxis));
    human.Request(isForward ? kMsgSetForwardAxis : kMsgSetSideAxis, value);
    const bool isPositive = value > kBFTolerance, isNegative = value < -kBFTolerance;
    human.Request(isForward ? kMsgRequestForward : kMsgRequestRight, isPositive);
    human.Request(isForward ? kMsgRequestBackward : kMsgRequestLeft, isNegative);
}

void ChangeSpeed(SimHuman& human, const BFGameMessage& message)
{
    if (human.mSeat.IsTaken()) {
        return;
    }
    if (message.GetID() == kMsgRun && human.IsLocalPlayerControlled()) {
        human.mStride.mRunKey = IsPressed(message);
        return;
    }
    const std::uint32_t speed = message.GetID() == kMsgRun        ? kSpeedRun
                                : message.GetID() == kMsgMoveSlow ? kSpeedSlow
                                                                  : kSpeedFast;
    human.Request(kMsgSetSpeed, IsPressed(message) ? speed : std::uint32_t(kSpeedNormal));
}

bool HasHeadroom(const SimHuman& human)
{
    constexpr float kRadius = 0.1f, kStart = 0.25f * kHumanScale;
    const BFVector3 feet = human.GetPosition();
    BFSphereCastResult hit;
    return !BFSimScene::Get()->SphereCast(feet + OzeGameConstants::kUp * kStart,
                                          feet + OzeGameConstants::kUp * (kEyeHeight - kRadius), kRadius, hit,
                                          &human, kShotWallRay, 0);
}

void ChangeStance(SimHuman& human, const BFGameMessage& message)
{
    const OzeRulesMgr* const rules = OzeRulesMgr::Get();
    const bool isToggle = message.GetID() == kMsgToggleStance;
    const bool isPassenger = human.mSeat.IsTaken() && !human.mSeat.mIsPlayerSeated;
    const bool isRestricted = isPassenger || (human.IsActiveAndFlagged() && human.mSeat.mIsPlayerSeated &&
                                              rules && rules->TestSwitch(OzeRulesMgr::kRestrictedPlayer));
    const bool isIdle = isToggle && (!human.IsLocalPlayerControlled() || !IsPressed(message) ||
                                     (human.mState.mControls.mKeys & kPeekKeys) != 0);
    if (isRestricted || isIdle || human.IsHeld() ||
        human.IsDoing({HumanMotionSlot::kTurn, HumanMotionSlot::kClimb})) {
        return;
    }
    if (human.GetStance() == kStanding && message.GetID() != kMsgStanceUp) {
        human.Tell(kMsgSetStance, std::uint32_t(kCrouched));
        PlayOwnSound(human, OwnSound::Crouch);
    } else if (human.GetStance() == kCrouched && message.GetID() != kMsgStanceDown && HasHeadroom(human)) {
        human.Tell(kMsgSetStance, std::uint32_t(kStanding));
        PlayOwnSound(human, OwnSound::StandUp);
    }
}

void Stop(SimHuman& human, const BFGameMessage& message)
{
    if (message.GetID() == kMsgStopHumanInput || human.IsLocalPlayerControlled()) {
        human.StopInput();
    }
}

constexpr HumanMessageRow kRows[] = {
    {kMsgMoveForward, Move, true},
    {kMsgMoveBackward, Move, true},
    {kMsgStepLeft, Move, true},
    {kMsgStepRight, Move, true},
    {kMsgPeekLeft, Peek, true},
    {kMsgPeekRight, Peek, true},
    {kMsgTurnBody, Turn, true},
    {kMsgLookPitch, Turn, true},
    {kMsgLookYaw, Turn, true},
    {kMsgAxisForward, MoveByAxis, true},
    {kMsgAxisSide, MoveByAxis, true},
    {kMsgRun, ChangeSpeed, true},
    {kMsgMoveSlow, ChangeSpeed, true},
    {kMsgMoveFast, ChangeSpeed, true},
    {kMsgStanceDown, ChangeStance, true},
    {kMsgStanceUp, ChangeStance, true},
    {kMsgToggleStance, ChangeStance, true},
    {kMsgStopPlayerInput, Stop, true},
    {kMsgStopHumanInput, Stop, true},
};

} // namespace

std::span<const HumanMessageRow> GetHumanInputMessages()
{
    return kRows;
}
