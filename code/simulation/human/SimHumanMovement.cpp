// How a person walks, turns and falls.
#include "code/main/OzeStateMgr.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/HumanConstants.h"
#include "code/simulation/human/SimHumanMessages.h"
#include "code/simulation/items/Firearm.h"
#include "code/simulation/motion/HumanMotionControlMixer.h"
#include "code/simulation/motion/MotionStateHandler.h"
#include "common/code/core/BFMath.h"
#include "common/code/simcore/BFFilterWord.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

void TakePosition(SimHuman& human, const BFGameMessage& message)
{
    bool placesProxy = false;
    message.Get(3, placesProxy);
    const HumanControls& controls = human.mState.mControls;
    BFSimRoom* const room = BFSimScene::Get() ? BFSimScene::Get()->GetRoomByID(controls.mRoom) : nullptr;
    if (room && room != human.GetRoom()) {
        human.SetRoom(room);
    }
    if (placesProxy && human.mBody.mProxy) {
        human.PlaceProxy(controls.mPosition);
    }
}

void TakeView(SimHuman& human, const BFGameMessage&)
{
    human.mView.mYaw = human.mState.mControls.mAimYaw;
    human.mView.mPitch = human.mState.mControls.mAimPitch;
}

constexpr HumanMessageRow kRows[] = {
    {kMsgSetPosition, TakePosition},
    {kMsgSetAim, TakeView},
};

} // namespace

std::span<const HumanMessageRow> GetHumanMovementMessages()
{
    return kRows;
}

void SimHuman::ChooseMovementSpeed()
{
    const HumanControls& controls = mState.mControls;
    const bool isInScene = OzeSimulationMgr::IsInScene(); // scenes set the speed themselves
    if (!IsLocalPlayerControlled() || !IsLocallyOwned() || isInScene) {
        return;
    }
    const Firearm* const gun = mInventory.GetSelectedWeapon();
    const bool canRun = !mView.mIsZoomed || (gun && gun->GetGun().mWeaponClass == WeaponClass::Pistol);
    const bool runs = mStride.mRunKey != OzeStateMgr::Get()->mIsRunToggled && canRun;
    const std::uint32_t speed = !controls.IsMoving()                 ? kSpeedNormal
                                : runs                               ? kSpeedRun
                                : (controls.mKeys & kSpeedSlow) != 0 ? kSpeedSlow
                                                                     : kSpeedNormal;
    if (speed != (controls.mKeys & kSpeedKeys)) {
        Request(kMsgSetSpeed, speed);
    }
}

void SimHuman::UpdateTurning(float dt)
{
    const HumanControls& controls = mState.mControls;
    const bool works = mMixer && mMixer->Blocks(MotionStateHandler::kShowsHim); // turns to face the object
    const bool isHeld = !works && mMixer && mMixer->Blocks(MotionStateHandler::kStopsTurning);
    if (isHeld || controls.IsClimbing() || (mSeat.IsTaken() && IsActiveAndFlagged())) {
        return;
    }
    const float step = kBodyTurnRate * dt;
    const float lag = GetTurn(controls.mBodyYaw, controls.mAimYaw);
    bool& isTurning = lag > 0 ? mStride.mTurnsLeft : mStride.mTurnsRight;
    (lag > 0 ? mStride.mTurnsRight : mStride.mTurnsLeft) = false;
    if (IsDead() || IsNearlyZero(lag)) {
        isTurning = false;
        return;
    }
    if (!controls.IsMoving() && !mSeat.IsTaken() && !IsLocallyOwned()) {
        return; // TurnToNetState turns the body
    }
    const bool isActing = works || controls.IsMoving() || IsDoing(HumanMotionSlot::kManipulate);
    const float most = isActing ? 0 : IsLocalPlayerControlled() ? kMostLag : kMostAILag;
    isTurning |= std::abs(lag) > most;
    if (!isTurning) {
        return;
    }
    // Moving players face where they look. Otherwise, the body lags behind by up to `most`.
    const bool snaps = isActing && !works && IsLocalPlayerControlled();
    const float left = snaps ? 0 : std::min(std::max(std::abs(lag) - step, 0.0f), std::max(most, step));
    isTurning = left > 0;
    SetBodyYaw(controls.mAimYaw - std::copysign(left, lag));
}

// Compares headings, as the AI, scripts and other machines turn the body, too. Turns with a seat don't count.
void SimHuman::MeasureTurn(float dt)
{
    const float heading = mState.mControls.mBodyYaw;
    const float turn = GetTurn(std::exchange(mStride.mHeading, heading), heading);
    mStride.mTurnRate = dt > 0 && !mSeat.IsTaken() ? turn / dt : 0;
}

BFVector3 SimHuman::ComputeVelocity(const SimHumanState& state) const
{
    const HumanControls& controls = state.mControls;
    const BFVector3& facing = state.mLife.mFacing;
    const BFVector3 leftward = {-facing.y, facing.x, 0};
    if (controls.IsClimbing()) {
        const BFVector3 velocity = GetClimbVelocity(controls.mMotionRequest);
        return facing * velocity.x + leftward * velocity.y + OzeGameConstants::kUp * velocity.z;
    }
    if (mMixer && mMixer->HasMotions()) {
        const BFVector3 velocity = mMixer->GetRootVelocity();
        return facing * velocity.x + leftward * velocity.y + mStride.mPush;
    }
    const auto has = [&controls](std::uint16_t key) { return (controls.mKeys & key) != 0 ? 1.0f : 0.0f; };
    const float ahead = has(kKeyForward) - has(kKeyBackward), left = has(kKeyLeft) - has(kKeyRight);
    if (ahead == 0 && left == 0) {
        return mStride.mPush;
    }
    const bool runs = (controls.mKeys & (kSpeedFast | kSpeedRun)) != 0 && GetStance() == kStanding;
    const BFVector3 way = facing * ahead + leftward * left;
    return way.GetNormalized() * ((runs ? kRunSpeed : kWalkSpeed) * controls.mSpeedFactor) + mStride.mPush;
}

bool SimHuman::FindFloorUnder(const BFVector3& point, BFFloorQueryResult& floor) const
{
    constexpr float kRadius = 0.1f, kDepth = 100;
    const BFSimScene& scene = *BFSimScene::Get();
    if (scene.FindFloor(point, floor)) {
        return true;
    }
    BFSphereCastResult hit; // over a gap between two floors
    if (!scene.SphereCast(point, point - OzeGameConstants::kUp * kDepth, kRadius, hit, this, kWalkableFloor,
                          kWalkableFloor)) {
        return false;
    }
    floor = {hit.mNormal, hit.mPoint.z, hit.mMaterial, hit.mSurface, hit.mRoom};
    return true;
}

BFVector3 SimHuman::PredictPosition(float dt)
{
    if (!IsLocallyOwned() && !mReplica.mHasArrived) {
        TurnToNetState(dt);
    }
    BFVector3& velocity = mState.mLife.mVelocity;
    velocity = ComputeVelocity(mState);
    const BFVector3 predicted = GetPosition() + velocity * dt;
    if (!IsLocallyOwned() && !mReplica.mHasArrived) {
        // Arrives when the next update is due.
        mReplica.mTarget += ComputeVelocity(mReplica.mReceived) * dt;
        velocity += (mReplica.mTarget - predicted) / std::max(mReplica.mTimeToTarget, dt);
        mReplica.mTimeToTarget -= dt;
    }
    return predicted;
}

// The helicopter moves the person.
void SimHuman::AboardStep(float dt)
{
    PredictPosition(dt);
    mStride.mSpeed = mState.mLife.mVelocity.Length();
}

void SimHuman::PhysicsStep(float dt)
{
    if (dt <= 0) {
        return;
    }
    if (mSeat.IsTaken()) {
        AboardStep(dt);
        return;
    }
    const bool isClimbing = mState.mControls.IsClimbing();
    RequestClimbDirection();
    PredictPosition(dt);
    const BFVector3& velocity = mState.mLife.mVelocity;
    mStride.mSpeed = velocity.Length();
    mBody.mContacts.mIsAlive = !IsDead();
    mBody.mContacts.mIsClimbing = isClimbing;
    if (IsHeavyTestDue() || IsLocalPlayerControlled()) {
        UpdateProxyShape();
    }
    const bool isResting = velocity.IsZero() && mStride.mFallSpeed == 0;
    if (!isClimbing && (IsHeavyTestDue() || !isResting)) {
        StandOnFloor(dt);
    }
    mBody.mProxy->SetVelocity(velocity);
    mBody.mProxy->Integrate(dt);

    const BFVector3 feet = GetFeetPosition();
    UpdatePortalCrossing(feet);
    if (GetRoom()) {
        Tell(kMsgSetPosition, feet, GetRoom()->GetID(), false);
    }
    MoveNodeTo(mState.mControls.mPosition);
    if (isClimbing) {
        UpdateClimbMovement(dt);
    }
    UpdateNavigationNode();
}

// People fall from ledges, but walk down steps.
void SimHuman::StandOnFloor(float dt)
{
    BFFloorQueryResult floor;
    if (!FindFloorUnder(mBody.mProxy->GetPosition(), floor)) {
        return;
    }
    BFVector3 feet = GetFeetPosition();
    const float drop = feet.z - floor.mHeight;
    if (drop > kHighestStep || (mStride.mFallSpeed > 0 && drop > 0)) {
        mStride.mFallSpeed -= OzeGameConstants::kGravity * dt;
        feet.z = std::max(floor.mHeight, feet.z - mStride.mFallSpeed * dt);
    } else {
        mStride.mFallSpeed = 0;
        feet.z = floor.mHeight;
    }
    mStride.mFloorMaterial = floor.mMaterial;
    PlaceProxy(feet);
}

void SimHuman::UpdateNavigationNode()
{
    const NavMesh& mesh = BFSimScene::Get()->GetNavMesh();
    const std::int32_t room = GetRoom() ? std::int32_t(GetRoom()->GetID()) : kAnyRoom;
    std::int32_t& node = mStride.mNavNode;
    const bool isSame = node != kNoNavNode && node < std::int32_t(mesh.GetNodes().size()) &&
                        mesh.GetNode(node).Contains(GetPosition(), room);
    if (!isSame && IsHeavyTestDue()) {
        node = mesh.FindNodeContaining(GetPosition(), room);
        mStride.mLastNavNode = node == kNoNavNode ? mStride.mLastNavNode : node;
    }
}

void SimHuman::UpdatePortalCrossing(const BFVector3& point)
{
    for (const BFSimPortal* const portal : mStride.mPortals) {
        if (std::ranges::count(portal->mRooms, GetRoom()) == 0) {
            continue;
        }
        const bool isBeyond = portal->mNormal.Dot(point - portal->mCentre) >= 0;
        if (BFSimRoom* const room = portal->mRooms[isBeyond ? 1 : 0]; room && room != GetRoom()) {
            SetRoom(room);
            return;
        }
    }
}
