// Requests. Each function sends one message, and SimHumanState changes when the message arrives.
#include "code/simulation/human/SimHumanMessages.h"
#include "code/simulation/items/ProjectileItem.h"

void SimHuman::SetBodyYaw(float yaw)
{
    Tell(kMsgSetBodyYaw, yaw);
}

void SimHuman::SetAimYaw(float yaw)
{
    Tell(kMsgSetAimYaw, yaw);
}

void SimHuman::SetAimPitch(float pitch)
{
    Tell(kMsgSetAimPitch, pitch);
}

void SimHuman::SendOrientation(const BFVector3& facing)
{
    Tell(kMsgSetFacing, facing);
}

void SimHuman::SendViewRestore(const BFVector3& aim)
{
    Tell(kMsgSetAim, aim);
}

void SimHuman::SendActionRequest(std::uint32_t request)
{
    Request(kMsgSetMotionRequest, request);
}

void SimHuman::SendMessage22() // starts turning on the spot
{
    SendMessageToTeamMask1(kPlayersTeam, kMsgStartBodyMotionSlot1, GetObjectID());
}

void SimHuman::SendMessage25(bool isRaised)
{
    SendMessageToTeamMask1(kPlayersTeam, kMsgSetWeaponRaised, GetObjectID(), isRaised);
}

void SimHuman::SetAIAlert(bool on)
{
    if (on != mSenses.mIsAlert) {
        SendMessageToTeamMask1(kPlayersTeam, kMsgSetAgentAlert, GetObjectID(), on);
    }
}

void SimHuman::SendThrow(std::uint32_t kind, const BFVector3& point, const BFVector3& direction)
{
    Tell(kMsgThrowItem, kind, point, direction);
}

void SimHuman::StopInput()
{
    Request(kMsgSetSpeed, std::uint32_t(kSpeedNormal));
    for (const std::uint16_t id : {kMsgRequestPeekRight, kMsgRequestPeekLeft, kMsgRequestForward,
                                   kMsgRequestBackward, kMsgRequestLeft, kMsgRequestRight}) {
        Request(id, false);
    }
    for (const std::uint16_t id : {kMsgSetForwardAxis, kMsgSetSideAxis}) { // stale values affect later steps
        Request(id, 0.0f);
    }
    mStride.mRunKey = false;
    if (auto* const grenade = dynamic_cast<ProjectileItem*>(mInventory.GetCurrentItem());
        grenade && grenade->IsInUse() && IsLocalPlayerControlled()) {
        grenade->AbortUse(*this); // otherwise opening a menu would throw it
        Request(kMsgRequestItemUse, false);
        SendThrow(HumanHands::kNoThrow, {}, {});
    }
    StopHands();
    SetAimHold(false);
}

void SimHuman::StopHands()
{
    mHands.mNextUse = HumanHands::kNoPress;
    mHands.mTakesOtherItem = false;
    mHands.mIsPullWaiting = false;
    mHands.mKeyAfterFiring = 0;
    mUse.mIsKeyWaiting = false;
    if (const Item* const weapon = mInventory.GetSelectedItem(); weapon && weapon->IsInUse()) {
        Request(kMsgRequestFire, false);
    }
    if (IsUsingCurrentItem()) {
        Request(kMsgRequestItemUse, false);
    }
}

void SimHuman::ResetControlInput()
{
    Request(kMsgSetForwardAxis, 0.0f);
    Request(kMsgSetSideAxis, 0.0f);
    for (const std::uint16_t id : {kMsgRequestForward, kMsgRequestBackward, kMsgRequestLeft, kMsgRequestRight,
                                   kMsgRequestPeekLeft, kMsgRequestPeekRight}) {
        Request(id, false); // not the climb key: a loaded game may begin on a ladder
    }
    Request(kMsgRequestAction, false, std::int32_t(-1));
    mState.mLife.mFieldOfView = mState.mLife.mTargetFieldOfView = OzeGameConstants::kFieldOfView;
    LeaveZoomAndScope();
}

void SimHuman::RequestTeleport(const BFVector3& position, bool turns, float heading)
{
    constexpr float kRaise = 0.02f;
    if (!IsInWorld()) {
        return;
    }
    if (mSeat.IsTaken()) { // the helicopter lets the person out
        SendMessageToTeamMask1(kPlayersTeam, kMsgLeaveHelicopter, mSeat.mHelicopter, GetObjectID(), position,
                               turns, heading);
        return;
    }
    if (mState.mControls.IsClimbing()) {
        Request(kMsgSetRopeState, false);
    }
    PlaceAt(position + OzeGameConstants::kUp * kRaise);
    if (turns) {
        SetBodyYaw(heading);
        SetAimYaw(heading);
        SetAimPitch(0);
        mView.mYaw = mState.mControls.mAimYaw;
        mView.mPitch = 0;
    }
    if (IsAuthority(kPlayersTeam) && !IsLocallyOwned()) {
        TellOwnerOfPlace(turns);
    }
}
