#include "code/ai/behaviors/team/RestartPlanBehavior.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/behaviors/BehaviorStream.h"
#include "code/data/MissionFile.h"
#include "code/main/OzeDataMgr.h"
#include "code/script/OzeScriptMgr.h"

void RestartPlanBehavior::Exchange(BehaviorStream& stream)
{
    stream(mPlanKey);
}

BehaviorOutcome RestartPlanBehavior::ProcessTeam(FireTeamAI& team)
{
    OzeDataMgr* const data = OzeDataMgr::Get();

    if (!data || !OzeScriptMgr::Get()) {
        return true;
    }
    OzeScriptMgr::Get()->BuildFireTeamAIPlan(team, data->GetActiveMission().mLists, mPlanKey);
    return false;
}
