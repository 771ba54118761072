#include "code/ai/behaviors/team/TeamRushToBehavior.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/agent/HumanAIInventory.h"
#include "code/ai/behaviors/BehaviorStream.h"
#include "code/ai/behaviors/agent/ThrowGrenadeBehavior.h"
#include "code/ai/behaviors/team/TeamLocationBehavior.h"
#include "common/code/simcore/BFSimScene.h"

void TeamRushToBehavior::Exchange(BehaviorStream& stream)
{
    stream(mTarget, mStarted, mGrenadeFirst);
}

BehaviorOutcome TeamRushToBehavior::ProcessTeam(FireTeamAI& team)
{
    const bool hasEnemy = team.mAlertLevel > FireTeamAI::kCalm;
    if (hasEnemy || (!mStarted && !Start(team)) || ThrowsFirst(team)) {
        return hasEnemy || !mStarted;
    }
    mSubList.ProcessTeam(team);
    if (!mSubList.IsEmpty()) {
        return false;
    }
    for (const BFRef<HumanAI>& member : team.GetMembers()) {
        member->SetPace(AgentBody::kWalk);
    }
    return true;
}

bool TeamRushToBehavior::Start(FireTeamAI& team)
{
    if (!BFSimScene::Get()->FindRoomBelow(mTarget)) {
        return false;
    }
    mStarted = true;
    mSubList.Clear();
    mSubList.PushFront(MakeBehavior<TeamLocationBehavior>(mTarget));
    for (const BFRef<HumanAI>& member : team.GetMembers()) {
        member->SetPace(AgentBody::kRun);
        member->ResetBehaviors();
    }
    HumanAI* const thrower =
        mGrenadeFirst ? team.NearestMemberWithGrenade(mTarget, HumanAIInventory::kAnyGrenade) : nullptr;
    mGrenadeFirst = thrower;
    if (thrower) {
        team.SetLeader(*thrower);
    }
    return true;
}

bool TeamRushToBehavior::ThrowsFirst(FireTeamAI& team)
{
    constexpr float kNearest = 10, kFarthest = 40;
    HumanAI* const leader = team.GetLeader();
    if (!leader || leader->IsCurrentBehaviorType(ThrowGrenadeBehavior::kType)) {
        return leader;
    }
    if (!mGrenadeFirst) {
        return false;
    }
    const float distance = BFVector3::DistanceSquared(leader->mPosition, mTarget);
    mGrenadeFirst = leader->CanAct() && leader->mGrenadesAllowed && leader->CountGrenades() > 0 &&
                    distance >= kNearest * kNearest;
    if (!mGrenadeFirst || distance >= kFarthest * kFarthest) {
        return false;
    }
    leader->mBehaviors.PushFront(ThrowGrenadeBehavior::At(mTarget, 0));
    mGrenadeFirst = false;
    return true;
}
