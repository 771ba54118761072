#include "code/ai/behaviors/agent/OpenDoorBehavior.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/agent/HumanAIInventory.h"
#include "code/ai/behaviors/BehaviorStream.h"
#include "code/ai/behaviors/agent/LocationBehavior.h"
#include "code/ai/behaviors/team/ClearRoomBehavior.h"
#include "code/ai/paths/Openings.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/motion/HumanMotionSlot.h"
#include "code/simulation/objects/SimDoor.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/simcore/BFFilterWord.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>

namespace {

constexpr std::uint8_t kLocks = 2; // per door

} // namespace

void OpenDoorBehavior::Exchange(BehaviorStream& stream)
{
    stream(mDoorId, mMethod, mDoorPoint, mTimer);
    mDoorPoint = std::min(mDoorPoint, std::uint8_t(kLocks - 1)); // the file may be damaged
}

BehaviorOutcome OpenDoorBehavior::ProcessAgent(HumanAI& agent)
{
    agent.mInteraction.mIsAtDoor = true;
    SimDoor* const door = FindDoor(mDoorId);
    const bool isClearing = agent.mFireTeam->mBehaviors.IsCurrentType(ClearRoomBehavior::kType);
    const bool isStopped = door && mMethod == kByHand && HangsInTheWay(*door); // only matters when clearing
    if (!door || !NeedsOpening(*door, !isClearing || isStopped)) {
        agent.mInventory->mWeaponPreference = agent.GetCombatWeaponPreference();
        agent.mInteraction.mIsAtDoor = false;
        return true;
    }
    switch (mMethod) {
    case kCharge:
        SetOffCharge(agent);
        break;
    case kShotgun:
        ShootLock(agent, *door);
        break;
    case kWait:
        break;
    case kRam:
        agent.mInventory->mItemKind = HumanAIInventory::kRam;
        agent.UseDoor(door, agent.mInventory->HasRam() ? mMethod : kByHand);
        return {false, WalkRound(agent, *door)};
    default:
        agent.UseDoor(door, mMethod);
        return {false, WalkRound(agent, *door)};
    }
    return false;
}

// If people have kept the agent from the handle for a while, returns a walk to another place within its
// reach. Otherwise returns null.
BFRef<Behavior> OpenDoorBehavior::WalkRound(HumanAI& agent, const SimDoor& door)
{
    BFQuaternion facing;
    door.GetApproachPointOnFloor(agent.mPosition, facing);
    const BFVector3 out = -facing.Rotate(OzeGameConstants::kForward);
    const BFRef<LocationBehavior> walk = agent.WalkRoundToDoor(door, door.GetPointWorld(0), out, mTimer);
    agent.mInteraction.mIsAtDoor = !walk; // otherwise the agent would push against standing people
    return walk;
}

// Takes out the detonator first, then presses it. If the door holds, it is opened by hand.
void OpenDoorBehavior::SetOffCharge(HumanAI& agent)
{
    constexpr float kBlastTime = 2;
    const Item* const detonator = agent.mSimHuman->mInventory.GetCurrentItem();
    if (agent.mSimHuman->mHands.mPlacedCharge == -1) {
        mTimer += BFClockMgr::Get()->GetFrameTime();
        if (mTimer > kBlastTime) {
            mMethod = kByHand;
            mTimer = 0;
        }
    } else if (!agent.IsMotionActive(HumanMotionSlot::kUseItem) && detonator && !detonator->IsInUse()) {
        agent.PressTrigger(); // anew, if another motion kept the hands from moving
    }
}

// Shoots one lock after the other, then kicks the door open.
void OpenDoorBehavior::ShootLock(HumanAI& agent, SimDoor& door)
{
    constexpr float kSwitchTime = 0.3f, kRange = 3;
    agent.RaiseWeapon();
    agent.mInventory->mWeaponPreference = HumanAIInventory::kShotgun;
    if (door.GetLockHealth(mDoorPoint) <= 0) {
        if (++mDoorPoint == kLocks) {
            mDoorPoint = 0;
            mTimer = 0;
            mMethod = kKick;
            return;
        }
        mTimer = kSwitchTime;
    }
    const BFVector3 lock = door.GetPointWorld(mDoorPoint);
    agent.RequestLookAt(lock, AgentLook::kScan, true);
    agent.FaceToward(lock, true);
    mTimer -= BFClockMgr::Get()->GetFrameTime();
    if (mTimer > 0 || !agent.IsFacingLookDirection() || !agent.mInventory->mReady) {
        return;
    }
    BFRayCastResult hit;
    const bool isBlocked =
        BFSimScene::Get()->CastRay({agent.mSimHuman->GetViewPoint(), agent.mSimHuman->GetViewDirection()},
                                   hit, kRange, agent.mSimHuman, kShotRay) &&
        hit.mOwner != &door;
    if (isBlocked) {
        agent.SetPace(AgentBody::kWalk);
        (lock - agent.mPosition).Dot(agent.mSideAxis) >= 0 ? agent.StrafePositive() : agent.StrafeNegative();
    } else {
        agent.FireAt(lock);
    }
}
