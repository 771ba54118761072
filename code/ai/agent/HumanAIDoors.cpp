// How an agent operates a door.
#include "code/ai/FireTeamAI.h"
#include "code/ai/agent/HumanAI.h"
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
#include "common/code/framework/OzeMessageMgr.h"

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
