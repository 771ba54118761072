#include "code/ai/behaviors/agent/BreachChargeBehavior.h"

#include "code/ai/agent/HumanAI.h"
#include "code/ai/agent/HumanAIInventory.h"
#include "code/ai/behaviors/BehaviorStream.h"
#include "code/ai/behaviors/agent/LocationBehavior.h"
#include "code/ai/paths/Openings.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/items/HandHeldItem.h"
#include "code/simulation/motion/HumanMotionSlot.h"
#include "code/simulation/objects/SimDoor.h"
#include "code/sound/VoiceCues.h"
#include "common/code/framework/OzeMessageMgr.h"

void BreachChargeBehavior::Exchange(BehaviorStream& stream)
{
    stream(mStep, mSpot, mEnabled, mDoorId);
}

BehaviorOutcome BreachChargeBehavior::ProcessAgent(HumanAI& agent)
{
    const SimDoor* const door = FindDoor(mDoorId);
    if (!door || door->HasFlag(OzeSimController::kOutOfWorld) || !mEnabled) {
        return true;
    }
    if (mStep == kStart) {
        agent.mInventory->mItemKind = HumanAIInventory::kBreachingCharge;
        mSubList.Clear();
        if (const BFRef<LocationBehavior> way = LocationBehavior::To(mSpot, AgentBody::kSprint)) {
            mSubList.PushBack(way);
        }
        mStep = kPlacing;
        return false;
    }
    if (!mSubList.IsEmpty()) {
        mSubList.ProcessAgent(agent);
        return false;
    }
    agent.RequestLookAt(door->GetPointWorld(0), AgentLook::kScan, true);
    agent.FaceToward(door->GetPointWorld(0), true);
    const auto* const tool = dynamic_cast<const HandHeldItem*>(agent.mSimHuman->mInventory.GetCurrentItem());
    if (!tool || tool->GetItemClass() != ItemClass::BreachingCharge) { // a grenade in hand would be armed
        const bool isPlaced = mStep == kPlaced && agent.mSimHuman->mHands.mPlacedCharge != -1;
        return isPlaced || !agent.mInventory->HasBreachingCharge(); // without one, the door is opened by hand
    }
    if (mStep == kPlacing && agent.mInventory->mItemReady && agent.IsFacingLookDirection()) {
        agent.PressTrigger();
        PostToLocalSlot(kMsgVoiceCue, agent.mSimHumanId, kCueCharge);
        mStep = kPlaced;
        return false;
    }
    if (mStep != kPlaced || agent.IsMotionActive(HumanMotionSlot::kUseItem)) {
        return false;
    }
    const Item* const charge = agent.mSimHuman->mInventory.GetCurrentItem();
    if (agent.mSimHuman->mHands.mPlacedCharge == -1 && charge && charge->CanUse(*agent.mSimHuman)) {
        if (!charge->IsInUse()) {
            agent.PressTrigger(); // tries again: the hands were busy
        }
        return false;
    }
    return true;
}
