// How an agent operates a door.
#include "code/ai/FireTeamAI.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/agent/LocationBehavior.h"
#include "code/ai/behaviors/agent/OpenDoorBehavior.h"
#include "code/ai/behaviors/team/ClearRoomBehavior.h"
#include "code/ai/paths/Openings.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/Gesture.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/items/HandHeldItem.h"
#include "code/simulation/motion/HumanMotionSlot.h"
#include "code/simulation/objects/SimDoor.h"
#include "code/sound/VoiceCues.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/simcore/BFSimScene.h"

#include <optional>

void HumanAI::UseDoor(SimDoor* door, int method)
{
    constexpr float kTooClose = 0.6f;
    if (door && NeedsOpening(*door, true)) {
        mInteractDoor = door->GetObjectID();
    }
    door = FindDoor(mInteractDoor);
    const Item* const item = mSimHuman->mInventory.GetCurrentItem();
    if (!door || (item && item->IsInUse())) {
        return;
    }
    if (door->HasFlag(SimDynamic::kDestroyed)) {
        mInteractDoor = -1;
        return;
    }
    Lean(0); // leaning, as from cover, prevents walking
    const BFVector3 handle = door->GetPointWorld(0);
    if (IsInMotion(*door)) { // steps out of the door's way
        if (mSimHuman->GetTouchedDoor() == door) {
            MoveBackWhenFacing(handle);
        }
        return;
    }
    const BFVector3 way = {handle.x - mPosition.x, handle.y - mPosition.y, 0};
    SetLookDirection(way.GetNormalized(), AgentLook::kScan); // level, else a low handle is out of reach
    FaceToward(handle, true);
    if (!IsFacingLookDirection()) {
        return;
    }
    const float distance = way.LengthSquared();
    constexpr float kReach = OzeGameConstants::kUseRange * OzeGameConstants::kUseRange;
    if (distance >= kReach) {
        SetPace(AgentBody::kWalk);
        MoveForwardWhenFacing(handle);
    } else if (distance < kTooClose * kTooClose &&
               !mFireTeam->mBehaviors.IsCurrentType(ClearRoomBehavior::kType)) {
        MoveBackWhenFacing(handle);
    } else if (OzeSimulationMgr::Get()->FindInteractionTarget(*mSimHuman) != door) { // too far to the side
        BFQuaternion facing;
        const BFVector3 leaf = door->GetApproachPointOnFloor(mPosition, facing);
        const BFVector3 before = leaf - facing.Rotate(OzeGameConstants::kForward);
        SetPace(AgentBody::kWalk);
        (before - mPosition).Dot(mSideAxis) >= 0 ? StrafePositive() : StrafeNegative();
    } else if (method == OpenDoorBehavior::kRam) {
        const auto* const tool = dynamic_cast<const HandHeldItem*>(item);
        // Without the ram, pressing the trigger could drop a grenade.
        const bool hasRam = tool && tool->GetItemClass() == ItemClass::Ram;
        if (hasRam && !IsMotionActive(HumanMotionSlot::kUseItem)) {
            PressTrigger();
            PostToLocalSlot(kMsgVoiceCue, mSimHumanId, kCueRamming);
        }
    } else if (method == OpenDoorBehavior::kKick) {
        SetGestureRequest(Gesture::kKick);
        PressUse(mInteractDoor);
    } else {
        PressUse(mInteractDoor);
    }
}

BFRef<LocationBehavior> HumanAI::WalkRoundToDoor(const SimDoor& door, const BFVector3& point,
                                                 const BFVector3& out, float& heldUp) const
{
    constexpr float kPatience = 1, kDistance = 1, kStep = 25 * kBFPi / 180;
    constexpr int kMostSteps = 3;
    const bool isKeptOff = !mSimHuman->mBody.mTouchedPeople.empty() && !IsInMotion(door) &&
                           !IsMotionActive(HumanMotionSlot::kUseItem);
    heldUp += isKeptOff ? BFClockMgr::Get()->GetFrameTime() : 0;
    if (heldUp < kPatience) {
        return {};
    }
    heldUp = 0;
    std::optional<BFVector3> nearest;
    for (int step = -kMostSteps; step <= kMostSteps; ++step) {
        BFVector3 place = point + DirectionFromAngles(YawOf(out) + kStep * float(step)) * kDistance;
        place.z = mFeetPosition.z;
        const bool isFree = !IsTaken(place, kElbowRoom) &&
                            BFSimScene::Get()->GetNavMesh().FindNodeContaining(place, kAnyRoom) != kNoNavNode;
        if (isFree && (!nearest || BFVector3::DistanceSquared(place, mFeetPosition) <
                                       BFVector3::DistanceSquared(*nearest, mFeetPosition))) {
            nearest = place;
        }
    }
    return nearest ? LocationBehavior::To(*nearest, AgentBody::kWalk) : nullptr;
}
