#include "code/ai/behaviors/agent/UseDoorBehavior.h"

#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/BehaviorStream.h"
#include "code/ai/behaviors/agent/LocationBehavior.h"
#include "code/ai/paths/Openings.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/objects/SimDoor.h"

void UseDoorBehavior::Exchange(BehaviorStream& stream)
{
    std::uint8_t word = std::uint8_t(int(mChosen) | mGoal << 1); // older saved games have no goal
    stream(mDoorId, word, mPoint);
    if (stream.IsReading()) {
        mChosen = word & 1;
        mGoal = Goal(word >> 1);
    }
}

BehaviorOutcome UseDoorBehavior::ProcessAgent(HumanAI& agent)
{
    constexpr float kLower = 0.1f, kReach = OzeGameConstants::kUseRange * OzeGameConstants::kUseRange - 0.15f;
    const SimDoor* const door = FindDoor(mDoorId);
    if (!door || door->HasFlag(SimDynamic::kDestroyed) ||
        mGoal == (door->HasFlag(SimDoor::kOpen) ? kToOpen : kToClose)) {
        return true;
    }
    if (!mSubList.IsEmpty()) { // on the way to the door
        mSubList.ProcessAgent(agent);
        return false;
    }
    if (door->IsAnimating()) { // already in use
        return true;
    }
    const BFVector3 eye = agent.mSimHuman->GetViewPoint();
    if (!mChosen) {
        mChosen = true;
        const BFVector3 handle = door->GetPointWorld(0), hinge = door->GetReferencePointWorld();
        mPoint = BFVector3::DistanceSquared(handle, eye) <= BFVector3::DistanceSquared(hinge, eye) ? handle
                                                                                                   : hinge;
        mPoint.z = eye.z - kLower;
    }
    if (const auto walk = agent.WalkRoundToDoor(*door, mPoint, agent.mPosition - mPoint, mHeldUp)) {
        mSubList.PushFront(walk);
        return false;
    }
    agent.RequestLookAt(mPoint, AgentLook::kTask, true);
    agent.FaceToward(mPoint, true);
    if (!agent.IsFacingLookDirection()) {
        return false;
    }
    agent.SetPace(AgentBody::kWalk);
    if (BFVector3::DistanceSquared(eye, mPoint) >= kReach) {
        agent.MoveForwardWhenFacing(mPoint);
    } else if (OzeSimulationMgr::Get()->FindInteractionTarget(*agent.mSimHuman) == door) {
        agent.PressUse(mDoorId);
    } else {
        (door->GetPosition() - agent.mPosition).Dot(agent.mSideAxis) >= 0 ? agent.StrafePositive()
                                                                          : agent.StrafeNegative();
        agent.MoveForward();
    }
    return false;
}
