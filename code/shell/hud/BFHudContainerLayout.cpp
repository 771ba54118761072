// Decides which panels of the head-up display are visible.
#include "code/ai/SquadOrders.h"
#include "code/data/MissionFile.h"
#include "code/main/FireTeam.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/shell/hud/BFHudContainer.h"
#include "code/shell/hud/HUDPanel.h"

namespace {

bool IsAlways(const HUDStatus&)
{
    return true;
}

bool IsInPlay(const HUDStatus& status) // false for spectators and before a respawn
{
    return status.context != kInputRespawn && status.context != kInputSpectating;
}

bool HasNoScope(const HUDStatus& status)
{
    return IsInPlay(status) && !status.isScoped;
}

bool HasCrosshair(const HUDStatus& status)
{
    return !status.isScoped && status.useDone < 0 && !status.LooksElsewhere();
}

bool HasScope(const HUDStatus& status)
{
    return status.isScoped;
}

bool IsInGas(const HUDStatus& status)
{
    return status.gas != 0;
}

bool IsUsing(const HUDStatus& status)
{
    return status.useDone >= 0;
}

bool HasSquad(const HUDStatus& status)
{
    OzeRulesMgr& rules = *OzeRulesMgr::Get();
    const FireTeam* const team = rules.GetSideFireTeam(OzeRulesMgr::kPlayersSide);
    return !OzeStateMgr::Get()->IsMultiplayer() && !status.isScoped && team &&
           team->GetMembers().size() > 1 && !rules.TestSwitch(OzeRulesMgr::kRestrictedPlayer);
}

bool GivesOrders(const HUDStatus& status) // false without living AI members to take them
{
    return HasSquad(status) && FindSquadAI();
}

bool IsHunt(const HUDStatus&)
{
    const OzeStateMgr& state = *OzeStateMgr::Get();
    OzeDataMgr* const data = OzeDataMgr::Get();
    if (state.IsMultiplayer()) {
        return state.GetGameInfo().mGameType == OzeGameInfo::kTerroristHunt;
    }
    return data &&
           data->GetActiveMission().mSinglePlayerMissionType == SinglePlayerMissionType::TerroristHunt;
}

bool HasTwoTeams(const HUDStatus&)
{
    const OzeStateMgr& state = *OzeStateMgr::Get();
    const OzeGameInfo& game = state.GetGameInfo();
    return state.IsMultiplayer() && !game.HasOneTeam() && game.mGameType != OzeGameInfo::kFreeForAll;
}

} // namespace

struct BFHudContainer::Rule {
    Panel panel;
    bool (*isSeen)(const HUDStatus& status); // null: the panel's IsWanted decides
};

// Panels not listed here are shown and hidden by messages.
const BFHudContainer::Rule BFHudContainer::kRules[] = {
    {kReticule, &HasCrosshair},  {kNightVision, &IsAlways}, {kAimOverlay, &HasScope},
    {kScreenMarkers, &IsAlways}, {kUseGauge, &IsUsing},     {kActionText, nullptr},
    {kHostageText, nullptr},     {kCounter, &IsHunt},       {kMates, &HasSquad},
    {kTeamOrders, &GivesOrders}, {kTeamMode, &GivesOrders}, {kHealth, &IsInPlay},
    {kRounds, &IsInPlay},        {kWeapon, &HasNoScope},    {kItem, &HasNoScope},
    {kFireMode, &HasNoScope},    {kGas, &IsInGas},          {kTeamScores, &HasTwoTeams},
    {kRoundTimer, nullptr},      {kStance, &IsInPlay},      {kDevice, nullptr},
    {kSpectator, nullptr},       {kIronMan, nullptr},       {kSharpShooter, nullptr},
    {kPurpleHeart, nullptr},
};

void BFHudContainer::UpdateLayout(BFComponent& body, const HUDStatus& status)
{
    for (const Rule& rule : kRules) {
        BFComponent* const panel = body.GetChild(rule.panel);
        if (!panel) {
            continue;
        }
        const auto* const asker = rule.isSeen ? nullptr : dynamic_cast<const HUDPanel*>(panel);
        const bool isSeen = rule.isSeen ? rule.isSeen(status) : asker && asker->IsWanted();
        if (panel->IsVisible() != isSeen) {
            panel->SetVisible(isSeen);
        }
    }
}
