#include "code/ai/behaviors/agent/UseObjectBehavior.h"

#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/BehaviorStream.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/motion/HumanMotionSlot.h"

void UseObjectBehavior::Exchange(BehaviorStream& stream)
{
    stream(mStarted, mUseValue, mPoint);
}

BehaviorOutcome UseObjectBehavior::ProcessAgent(HumanAI& agent)
{
    constexpr float kSteepest = 0.8560254f; // limit for looking up or down
    const BFVector3 way = (mPoint - agent.GetEyePosition()).GetNormalized();
    agent.SetLookDirection(way, AgentLook::kBehavior);
    agent.FaceToward(mPoint, true);
    if (!agent.IsFacingLookDirection() && std::abs(way.z) <= kSteepest) {
        return false;
    }
    const bool isBusy =
        agent.IsMotionActive(HumanMotionSlot::kManipulate) || agent.mSimHuman->mUse.mObject == mUseValue;
    if (mStarted) {
        return !isBusy;
    }
    mStarted = isBusy;
    if (!mStarted && !agent.IsMotionActive(HumanMotionSlot::kTurn)) {
        agent.PressUse(mUseValue);
        mStarted = true;
    }
    return false;
}
