#include "code/ai/behaviors/team/TeamTakeCoverFromBehavior.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/BehaviorStream.h"
#include "code/ai/behaviors/agent/TakeCoverBehavior.h"

void TeamTakeCoverFromBehavior::Exchange(BehaviorStream& stream)
{
    stream(mIssued, mFrom);
}

BehaviorOutcome TeamTakeCoverFromBehavior::ProcessTeam(FireTeamAI& team)
{
    if (std::exchange(mIssued, true)) {
        return team.AreMembersIdle();
    }
    for (const BFRef<HumanAI>& member : team.GetMembers()) {
        auto cover = TakeCoverBehavior::From(mFrom);
        cover->mGuardAfter = true;
        member->ResetBehaviors();
        member->mBehaviors.PushBack(cover);
    }
    return false;
}
