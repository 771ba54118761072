#include "code/ai/behaviors/agent/DoorGrenadeBehavior.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/agent/HumanAIInventory.h"
#include "code/ai/behaviors/BehaviorStream.h"
#include "code/ai/paths/Openings.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/motion/HumanMotionSlot.h"
#include "code/simulation/objects/SimDoor.h"
#include "code/sound/VoiceCues.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/simcore/BFSimScene.h"

void DoorGrenadeBehavior::Exchange(BehaviorStream& stream)
{
    stream(mStep, mTimer, mDoorId, mPortalName, mDoorPoint, mStandPoint, mDirection);
}

bool DoorGrenadeBehavior::IsDoorway() const
{
    const SimDoor* const door = FindDoor(mDoorId);
    return !door || door->IsPassage();
}

BehaviorOutcome DoorGrenadeBehavior::ProcessAgent(HumanAI& agent)
{
    constexpr float kBeside = 0.1f, kUp = 0.25f, kRecovery = 0.5f;
    const SimDoor* const door = FindDoor(mDoorId);
    if (mPortalName.IsEmpty() || (door && door->HasFlag(SimDoor::kLocked))) {
        return true;
    }
    mTimer -= BFClockMgr::Get()->GetFrameTime();
    if (mStep == kStart) {
        Prepare(agent);
    }
    agent.SetLookDirection(mDirection, AgentLook::kAim);
    agent.mLook.mMoveDirection = BFVector3{mDirection.x, mDirection.y, 0}.GetNormalized();
    const bool isFacing = agent.IsFacingLookDirection();
    if (mStep >= kWaiting && mStep < kRecovering) {
        agent.Lean(mLeanLeft ? -1 : 1);
    }
    switch (mStep) {
    case kStart:
        mStep = isFacing ? kStepping : kStart;
        break;
    case kStepping: {
        const float aside = std::abs((mStandPoint - agent.mPosition).XY().Cross(mDirection.XY()));
        agent.SetPace(AgentBody::kWalk);
        if (isFacing && (aside <= kBeside || !agent.MoveToward(mStandPoint))) {
            mDirection.z = kUp;
            mDirection.Normalize();
            mStep = kWaiting;
        }
        break;
    }
    case kWaiting:
        agent.mInventory->mItemKind = mThrowStyle;
        if (IsDoorway() && agent.mInventory->mItemReady && !agent.IsBusyWithWeapon()) {
            Throw(agent);
        }
        break;
    case kAiming:
        if (mTimer < 0 && isFacing) {
            mStep = kThrowing;
            mTimer = 0.25f;
        } else {
            agent.PressTrigger();
        }
        break;
    case kThrowing:
        if (mTimer <= 0 && !agent.IsMotionActive(HumanMotionSlot::kUseItem)) {
            mStep = kRecovering;
            mTimer = kRecovery;
        }
        break;
    default:
        agent.mInventory->mWeaponPreference = agent.GetCombatWeaponPreference();
        agent.SetStance(kStanding);
        return mTimer < 0;
    }
    return false;
}

// Into the room, and a little aside, as he stands beside the doorway.
void DoorGrenadeBehavior::Prepare(HumanAI& agent)
{
    constexpr float kAside = 0.1f;
    const BFSimPortal* const portal = BFSimScene::Get()->FindPortalByName(mPortalName);
    if (!portal) {
        mPortalName = {};
        return;
    }
    mDoorPoint = portal->mCentre;
    const BFVector3 way = {mDoorPoint.x - agent.mPosition.x, mDoorPoint.y - agent.mPosition.y, 0};
    BFVector3 direction = portal->mNormal.Dot(way) < 0 ? -portal->mNormal : portal->mNormal;
    agent.mInventory->mItemKind = mThrowStyle;
    mLeanLeft = direction.Cross(way).z > 0;
    const BFVector3 side = BFVector3{-direction.y, direction.x, 0} * kAside;
    mDirection = (mLeanLeft ? direction + side : direction - side).GetNormalized();
}

void DoorGrenadeBehavior::Throw(HumanAI& agent)
{
    agent.mFireTeam->NoteGrenadeThrown();
    mDirection = agent.AimDirectionWithDrop(mDoorPoint);
    if (agent.IsCorvale()) {
        PostToLocalSlot(kMsgVoiceCue, agent.mSimHumanId, kCueFireInTheHole);
    }
    mStep = kAiming;
    mTimer = 0.3f;
}
