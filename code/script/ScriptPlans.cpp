// What a mission's plans let the computer's teams do from the beginning.
#include "code/ai/FireTeamAI.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/WaitBehavior.h"
#include "code/ai/behaviors/team/TeamPathBehavior.h"
#include "code/ai/paths/NMPathFinder.h"
#include "code/data/PathSteps.h"
#include "code/data/SetupObjectLists.h"
#include "code/script/OzeScriptMgr.h"

namespace {

BFRef<Behavior> MakeTeamBehavior(const PlanStep& step) // null for a step that asks for none
{
    if (const auto* const path = dynamic_cast<const PathStep*>(&step)) {
        std::vector<BFVector3> points;
        for (const PathPoint& point : path->mPoints) {
            points.push_back(point.mPos);
        }
        return MakeBehavior<TeamPathBehavior>(std::move(points), TeamPathBehavior::Course(path->mAction));
    }
    const auto* const wait = dynamic_cast<const WaitStep*>(&step);
    return wait && wait->mTime > 0 ? MakeBehavior<WaitBehavior>(wait->mTime) : BFRef<WaitBehavior>();
}

} // namespace

void OzeScriptMgr::BuildFireTeamAIPlan(FireTeamAI& team, const SetupObjectLists& lists, std::int32_t plan)
{
    const auto* const entry = lists.Find<SetupFilePlanEntry>(plan);
    if (!entry) {
        return;
    }
    team.ClearBehaviors();
    for (const BFRef<HumanAI>& member : team.GetMembers()) {
        member->ResetBehaviors();
    }
    for (const PlanStepPtr& step : entry->mSteps) {
        if (BFRef<Behavior> behavior = MakeTeamBehavior(*step)) {
            team.mBehaviors.PushBack(std::move(behavior));
        }
    }
}
