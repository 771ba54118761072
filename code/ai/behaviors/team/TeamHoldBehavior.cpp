#include "code/ai/behaviors/team/TeamHoldBehavior.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/agent/HumanAI.h"
#include "common/code/framework/BFClockMgr.h"

BehaviorOutcome TeamHoldBehavior::ProcessTeam(FireTeamAI& team)
{
    const float now = BFClockMgr::Get()->GetTime();
    if (mStartTime < 0) {
        mStartTime = now;
    }
    if (mDuration == kForGood || now - mStartTime <= mDuration) {
        return false;
    }
    for (const BFRef<HumanAI>& member : team.GetMembers()) {
        member->ResetBehaviors();
    }
    return true;
}
