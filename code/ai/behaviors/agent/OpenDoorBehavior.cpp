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
#include <optional>

namespace {

constexpr std::uint8_t kLocks = 2; // per door

// Finds the nearest free place within reach of the handle, on the agent's side of the door.
std::optional<BFVector3> FindPlaceAtHandle(const HumanAI& agent, const SimDoor& door)
{
    constexpr float kDistance = 1, kStep = 25 * kBFPi / 180;
    constexpr int kMostSteps = 3;
    BFQuaternion facing;
    door.GetApproachPointOnFloor(agent.mPosition, facing);
    const BFVector3 handle = door.GetPointWorld(0), out = -facing.Rotate(OzeGameConstants::kForward);
    std::optional<BFVector3> nearest;
    for (int step = -kMostSteps; step <= kMostSteps; ++step) {
        BFVector3 place = handle + DirectionFromAngles(YawOf(out) + kStep * float(step)) * kDistance;
        place.z = agent.mFeetPosition.z;
        const bool isFree = !agent.IsTaken(place) &&
                            BFSimScene::Get()->GetNavMesh().FindNodeContaining(place, kAnyRoom) != kNoNavNode;
        if (isFree && (!nearest || BFVector3::DistanceSquared(place, agent.mFeetPosition) <
                                       BFVector3::DistanceSquared(*nearest, agent.mFeetPosition))) {
            nearest = place;
        }
    }
    return nearest;
}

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
    constexpr float kPatience = 1;
    const bool isKeptOff = !agent.mSimHuman->mBody.mTouchedPeople.empty() && !IsInMotion(door) &&
                           !agent.IsMotionActive(HumanMotionSlot::kUseItem);
    mTimer += isKeptOff ? BFClockMgr::Get()->GetFrameTime() : 0;
    if (mTimer < kPatience) {
        return {};
    }
    mTimer = 0;
    const auto place = FindPlaceAtHandle(agent, door);
    agent.mInteraction.mIsAtDoor = !place; // otherwise the agent would push against standing people
    return place ? LocationBehavior::To(*place, AgentBody::kWalk) : nullptr;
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
