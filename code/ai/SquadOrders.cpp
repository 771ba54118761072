#include "code/ai/SquadOrders.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/OzeAIMgr.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/team/ClearRoomBehavior.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/sound/VoiceCues.h"
#include "common/code/framework/OzeMessageMgr.h"

#include <algorithm>

namespace {

void SayNo()
{
    PostToLocalSlot(kMsgTeamVoiceCue, BFGameStateMgr::Get()->GetLocalPlayerObjectID(), kCueNegative);
}

} // namespace

const FireTeamAI* FindSquadAI()
{
    const FireTeamAI* const team = OzeRulesMgr::Get()->GetTeamFireTeamAI(OzeRulesMgr::kPlayersSide);
    const auto takesOrders = [](const BFRef<HumanAI>& member) {
        return !member->IsPlayer() && member->IsAlive();
    };
    return team && std::ranges::any_of(team->GetMembers(), takesOrders) ? team : nullptr;
}

FireTeamAI* FindHostagesAI()
{
    const OzeAIMgr* const ai = OzeAIMgr::Get();
    const FireTeamAI* const squad = ai ? ai->GetLocalFireTeam() : nullptr;
    return squad ? squad->GetAttachedFireTeam() : nullptr;
}

bool IsHolding(const FireTeamAI& team)
{
    return (team.mAILed ? team.mEngagementMode : team.mPrimaryOrderMode) == FireTeamAI::kHold;
}

void SetHolding(FireTeamAI& team, bool on)
{
    constexpr float kDelay = 0.2f;
    const int mode = on ? FireTeamAI::kHold : FireTeamAI::kFollow;
    if (team.mAILed) {
        team.SetEngagementMode(mode);
    } else if (team.mBehaviors.IsCurrentType(ClearRoomBehavior::kType)) {
        SayNo(); // only another key cancels this order
    } else if (!RefusesOrders(team)) {
        team.SetPrimaryOrderMode(mode, kDelay, true);
    }
}

bool RefusesOrders(const FireTeamAI& squad)
{
    if (squad.mLadderInUse) {
        SayNo();
    }
    return squad.mLadderInUse;
}

bool CanLeadHostages()
{
    const OzeStateMgr& state = *OzeStateMgr::Get();
    const std::int32_t type = state.GetGameInfo().mGameType;
    return !state.IsMultiplayer() || type == OzeGameInfo::kRivalry || type == OzeGameInfo::kCoOpMission;
}
