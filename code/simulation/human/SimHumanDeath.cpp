// What dying sets off, what becomes of the body, and what a person's record says.
#include "code/main/FireTeam.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/camera/SimCamera.h"
#include "code/simulation/human/SimHumanMessages.h"
#include "code/simulation/objects/SimDoor.h"
#include "common/code/framework/BFClockMgr.h"

#include <algorithm>

using S = PlayerStatistics;

namespace {

void CountKill(SimHuman& killer, const SimHuman& victim, bool isFriendly)
{
    if (isFriendly) {
        killer.AddStatisticTime(S::kFriendlyKills, 1);
        killer.SubtractStatistic(S::kKills, 1);
    } else if (!victim.IsHostage()) {
        killer.AddStatisticTime(S::kKills, 1);
    }
}

} // namespace

void SimHuman::Die(const DamageInfo& wound, bool isFriendly)
{
    AddStatisticTime(S::kDeaths, 1);
    AddStatisticTime(S::kHostileDeaths, isFriendly ? 0 : 1);
    SetStatistic(S::kTimeAlive, 0);
    SetStatistic(S::kTimeSinceDamage, 0);
    Tell(kMsgHumanKilled, wound.mSource);
    if (GetControllerSlot() != kNoSlot) {
        SendMessageToTeamMask1(kPlayersTeam, kMsgPlayerHumanOut, GetObjectID());
    }
    HumanLife& life = mState.mLife;
    life.mKiller = wound.mSource;
    life.mKillKind = wound.mKind;
    if (Item* const weapon = mInventory.GetSelectedItem(); weapon && weapon->IsInUse()) {
        weapon->StopUse(*this);
    }
    ReleaseCurrentItem();
    if (auto* const killer = dynamic_cast<SimHuman*>(FindSimObject(wound.mSource))) {
        CountKill(*killer, *this, isFriendly);
    }
    if (!IsNotPlayerControlled()) {
        Tell(kMsgPlayerHumanLost, wound.mSource);
    }
    life.mTimeOfDeath = std::min(life.mTimeOfDeath, BFClockMgr::Get()->GetTime());
}

void SimHuman::UpdateCorpse(float dt)
{
    constexpr float kNetworkedTime = 2, kTime = 120, kTimeInDoorway = 2;
    const BFGameStateMgr& state = *BFGameStateMgr::Get();
    const float limit = state.IsMultiplayer() ? kNetworkedTime : kTime;
    RemovePhysicsObjects();
    mHarm.mCorpseTime += dt;
    if (IsHeavyTestDue() && mHarm.mCorpseTime >= kTimeInDoorway && FindDoorNearBody()) {
        mHarm.mCorpseTime = std::max(mHarm.mCorpseTime, limit);
    }
    if (mHarm.mCorpseTime >= limit && (IsNotPlayerControlled() || !state.IsGameMode1())) {
        ExpireCorpse();
    }
}

void SimHuman::ExpireCorpse()
{
    const OzeSimulationMgr* const simulation = OzeSimulationMgr::Get();
    const SimCamera* const camera = simulation ? simulation->GetCamera(0) : nullptr;
    if (mHarm.mHasExpired || (camera && camera->GetMode() == SimCamera::kScriptedView)) {
        return;
    }
    mHarm.mHasExpired = true;
    const bool comesBack = BFGameStateMgr::Get()->IsMultiplayerOrMode5() && GetControllerSlot() != kNoSlot;
    SendMessageToTeamMask1(kPlayersTeam, comesBack ? kMsgPlayerHumanDied : kMsgLeaveWorld, GetObjectID());
}

// A networked player's record is kept by his slot, that of the squad by its places. Nobody reads what the
// others do.
PlayerStatistics& SimHuman::GetStatistics() const
{
    static PlayerStatistics sOfOthers;
    OzeStateMgr& state = *OzeStateMgr::Get();
    if (state.IsMultiplayerOrMode5() && GetControllerSlot() < kPlayerSlotCount) {
        return state.GetPlayer(GetControllerSlot()).mDetails.mStatistics;
    }
    const FireTeam* const squad = OzeRulesMgr::Get()->GetSideFireTeam(OzeRulesMgr::kPlayersSide);
    OzeSimulationMgr* const simulation = OzeSimulationMgr::Get();
    if (!squad || !simulation) {
        return sOfOthers;
    }
    const auto& members = squad->GetMembers();
    const auto place =
        std::size_t(std::ranges::find(members, GetObjectID(), &FireTeamMember::objectID) - members.begin());
    return place < std::min(members.size(), SimInventories::kSquadSize)
               ? simulation->GetSquadMember(place).mStatistics
               : sOfOthers;
}

void SimHuman::AddStatisticTime(std::size_t counter, std::int32_t value)
{
    GetStatistics().mCounters.at(counter) += value;
}

void SimHuman::SubtractStatistic(std::size_t counter, std::int32_t value)
{
    GetStatistics().mCounters.at(counter) -= value;
}

void SimHuman::SetStatistic(std::size_t counter, std::int32_t value)
{
    GetStatistics().mCounters.at(counter) = value;
}

void SimHuman::CountTime(float dt)
{
    const auto milliseconds = std::int32_t(dt * 1000 + 0.5f);
    auto& counters = GetStatistics().mCounters;
    counters[S::kTimeAlive] += milliseconds;
    counters[S::kTimeSinceDamage] += milliseconds;
}
