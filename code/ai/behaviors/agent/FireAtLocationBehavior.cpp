#include "code/ai/behaviors/agent/FireAtLocationBehavior.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/BehaviorStream.h"

void FireAtLocationBehavior::Exchange(BehaviorStream& stream)
{
    stream(mTarget, mUseTrigger);
}

BehaviorOutcome FireAtLocationBehavior::ProcessAgent(HumanAI& agent)
{
    agent.SetGestureRequest(0);
    agent.RequestLookAt(mTarget, AgentLook::kAim, true);
    agent.RaiseWeapon();
    if (agent.mFireTeam->mHoldFire) {
        return true;
    }
    if (!agent.IsFacingLookDirection()) {
        return false;
    }
    agent.mInteraction.mMustFire = true; // ordered by the mission
    if (mUseTrigger) {
        agent.PressTrigger();
    } else {
        agent.FireAt(mTarget);
    }
    return true;
}
