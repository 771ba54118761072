#include "code/ai/HumanSquadLeader.h"

#include "code/ai/OzeAIMgr.h"
#include "code/ai/RoomEntry.h"
#include "code/ai/SquadOrders.h"
#include "code/ai/agent/HumanAI.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/framework/BFGameObjectMgr.h"

#include <optional>

namespace {

// Where the player looks, or the player's own position if the squad can't go there.
BFVector3 GetPlace(const SimHuman& human)
{
    return human.mUse.mHasMoveTarget ? human.mUse.mMoveTarget : human.GetPosition();
}

} // namespace

SquadLeader* HumanSquadLeader::Find(std::int32_t id)
{
    static std::optional<HumanSquadLeader> sSpeaker;
    const SimHuman* const human = OzeAIMgr::Get() ? BFGameObjectMgr::Find<SimHuman>(id) : nullptr;
    const HumanAI* const agent = OzeAIMgr::Get() ? OzeAIMgr::Get()->GetHumanAIForSimHuman(human) : nullptr;
    sSpeaker.reset();
    if (agent && agent->mFireTeam) {
        sSpeaker.emplace(HumanSquadLeader(*human, *agent->mFireTeam));
    }
    return sSpeaker ? &*sSpeaker : nullptr;
}

SquadLeader::Situation HumanSquadLeader::GetSituation() const
{
    const HumanUse& use = mHuman.mUse;
    const OzeAIMgr& ai = *OzeAIMgr::Get();
    Situation situation;
    situation.targetKind = TargetKind(use.mPrompt != HumanUse::kNothing ? use.mPrompt : use.mKind);
    situation.target = const_cast<BFSimLadder*>(use.mLadder);
    situation.targetID = use.mTarget;
    situation.doorOptions = use.mPromptOptions;
    situation.position = GetPlace(mHuman);
    situation.seesFriend = OzeSimulationMgr::Get()->GetCrosshair(0).isFriend; // only the first player speaks
    situation.awaitsGoCode = ai.mOrderFlag;
    situation.obeys = !mTeam.mLadderInUse && !ai.mSquadAIDisabled;
    return situation;
}

bool HumanSquadLeader::CanThrow(std::uint8_t grenadeKind) const
{
    return mTeam.NearestMemberWithGrenade(GetPlace(mHuman), grenadeKind);
}

bool HumanSquadLeader::FindEntryPoint(std::uint32_t& zoneID, std::uint32_t& pointIndex) const
{
    return FindRoomEntryPoint(GetPlace(mHuman), mHuman.GetViewDirection(), zoneID, pointIndex);
}

void HumanSquadLeader::SetPrimaryOrderMode(int mode)
{
    SetHolding(mTeam, mode == FireTeamAI::kHold);
}

void HumanSquadLeader::SetSecondaryOrderMode(int mode)
{
    constexpr float kDelay = 1;
    mTeam.SetSecondaryOrderMode(mode, kDelay);
}
