#include "code/ai/behaviors/agent/DoorGrenadeBehavior.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/agent/HumanAIInventory.h"
#include "code/ai/behaviors/BehaviorStream.h"
#include "code/ai/paths/Openings.h"
#include "code/simulation/SimQueries.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/motion/HumanMotionSlot.h"
#include "code/simulation/objects/SimDoor.h"
#include "code/sound/VoiceCues.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/simcore/BFFilterWord.h"
#include "common/code/simcore/BFSimScene.h"

namespace {

constexpr float kPatience = 6;

} // namespace

void DoorGrenadeBehavior::Exchange(BehaviorStream& stream)
{
    stream(mStep, mTimer, mDoorId, mPortalName, mDoorPoint, mStandPoint, mDirection);
    if (stream.IsReading() && mStep == kSwinging) {
        mStep = kWaiting; // he takes aim again
    }
}

bool DoorGrenadeBehavior::IsDoorway() const
{
    const SimDoor* const door = FindDoor(mDoorId);
    return !door || door->IsPassage();
}

BehaviorOutcome DoorGrenadeBehavior::ProcessAgent(HumanAI& agent)
{
    constexpr float kBeside = 0.1f, kLongestSwing = 2;
    const SimDoor* const door = FindDoor(mDoorId);
    const BFSimPortal* const portal =
        mPortalName.IsEmpty() ? nullptr : BFSimScene::Get()->FindPortalByName(mPortalName);
    if (!portal || (door && door->HasFlag(SimDoor::kLocked))) {
        return true;
    }
    mTimer -= BFClockMgr::Get()->GetFrameTime();
    mDoorPoint = portal->mCentre;
    const BFVector3 way =
        portal->mNormal.Dot(mDoorPoint - mStandPoint) < 0 ? -portal->mNormal : portal->mNormal;
    if (mStep == kStart) {
        mDirection = way;
        agent.mInventory->mItemKind = mThrowStyle;
    }
    agent.SetLookDirection(mDirection, AgentLook::kAim);
    agent.mLook.mMoveDirection = BFVector3{mDirection.x, mDirection.y, 0}.GetNormalized();
    if (mStep >= kWaiting && mStep < kRecovering) {
        if (mStepsOut) {
            agent.Lean(0); // at once: his patience is short
        } else {
            LeanOut(agent, way);
        }
    }
    switch (mStep) {
    case kStart:
        mStep = agent.IsFacingLookDirection() ? kStepping : kStart;
        mTimer = kPatience;
        break;
    case kStepping: {
        const float aside = std::abs((mStandPoint - agent.mPosition).XY().Cross(mDirection.XY()));
        agent.SetPace(AgentBody::kWalk);
        if (aside <= kBeside || !agent.MoveToward(mStandPoint) || mTimer < 0) {
            mStep = kWaiting;
        }
        break;
    }
    case kWaiting:
        agent.mInventory->mItemKind = mThrowStyle;
        if (!IsDoorway() || !agent.mInventory->mItemReady || agent.IsBusyWithWeapon()) {
            mTimer = kPatience;
        } else if (TakeAim(agent, way)) {
            Announce(agent);
            mStep = kSwinging;
            mTimer = kLongestSwing;
        } else if (mTimer < 0) { // it would come back
            PostToLocalSlot(kMsgVoiceCue, agent.mSimHumanId, kCueNegative);
            mStep = kRecovering;
        }
        break;
    case kSwinging:
        if (mTimer < 0 || mAim.IsSwung(agent)) {
            mStep = kThrowing;
            mTimer = 0.25f;
        } else {
            agent.PressTrigger();
        }
        break;
    case kThrowing:
        if (mTimer <= 0 && !agent.IsMotionActive(HumanMotionSlot::kUseItem)) {
            mStep = kRecovering;
            mTimer = ThrowAim::GetFuse(agent); // nobody goes in before
        }
        break;
    default:
        agent.MoveToward(mStandPoint);
        agent.mInventory->mWeaponPreference = agent.GetCombatWeaponPreference();
        agent.SetStance(kStanding);
        return mTimer < 0;
    }
    return false;
}

// Half turned to the doorway, so that his hand comes past the edge of the wall.
void DoorGrenadeBehavior::LeanOut(HumanAI& agent, const BFVector3& way) const
{
    constexpr float kTurned = 1.2f;
    const bool isDoorLeft = way.Cross(mDoorPoint - mStandPoint).z > 0;
    const BFVector3 left = OzeGameConstants::kUp.Cross(way);
    agent.mLook.mMoveDirection = (way + left * (isDoorLeft ? kTurned : -kTurned)).GetNormalized();
    agent.Lean(isDoorLeft ? -1 : 1);
}

// As far from the team as the room is deep.
BFVector3 DoorGrenadeBehavior::FindTarget(const BFVector3& way) const
{
    constexpr float kDeepest = 8, kFromWall = 1;
    BFRayCastResult wall;
    const bool isShort =
        BFSimScene::Get()->CastRay({mDoorPoint, way}, wall, kDeepest, nullptr, kThrowWallRay);
    BFVector3 target = mDoorPoint + way * ((isShort ? wall.mDistance : kDeepest) - kFromWall);
    SimQueries::SnapToFloor(target);
    return target;
}

// He comes out only if he can't throw from beside the doorway.
bool DoorGrenadeBehavior::TakeAim(HumanAI& agent, const BFVector3& way)
{
    constexpr float kBefore = 1.6f, kFriendRadius = 0.5f, kMakesRoom = 1.5f, kFalls = 1.2f;
    const float tolerance = mThrowStyle == HumanAIInventory::kFlash ? 5 : 3; // it may go off nearer
    const SimDoor* const door = FindDoor(mDoorId);
    const bool isLeaning = agent.mSimHuman->mState.mControls.mKeys & kPeekKeys;
    const BFVector3 target = FindTarget(way);
    const bool isMateBefore = agent.FindFriendInLineOfFire(target, kFriendRadius);
    const bool isBlown =
        door && (door->HasFlag(SimDynamic::kHangsFree) || door->HasFlag(SimDynamic::kDestroyed));
    if ((isBlown && mTimer > kPatience - kFalls) || // a leaf in the air would throw the grenade back
        (isMateBefore && mTimer > kPatience - kMakesRoom) || (door && door->IsAnimating()) ||
        isLeaning == mStepsOut) {
        return false; // who has opened makes room, if he can
    }
    if (isMateBefore || !mAim.Find(agent, target, tolerance)) {
        mStepsOut = true;
        agent.SetPace(AgentBody::kWalk);
        agent.MoveToward(mDoorPoint - way * kBefore);
        return false;
    }
    mDirection = mAim.mDirection;
    agent.SetLookDirection(mDirection, AgentLook::kAim);
    return agent.IsFacingLookDirection();
}

void DoorGrenadeBehavior::Announce(const HumanAI& agent)
{
    agent.mFireTeam->NoteGrenadeThrown();
    if (agent.IsCorvale()) {
        PostToLocalSlot(kMsgVoiceCue, agent.mSimHumanId, kCueFireInTheHole);
    }
}
