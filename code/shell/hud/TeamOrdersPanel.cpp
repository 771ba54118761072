#include "code/shell/hud/TeamOrdersPanel.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/OzeAIMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "common/code/ui/BFStrMgr.h"

const FireTeamAI* FindSquadAI()
{
    const OzeAIMgr* const ai = OzeAIMgr::Get();
    const UnitPlace& place = OzeRulesMgr::Get()->GetTeamPlace(OzeRulesMgr::kPlayersSide);
    const FireTeamAI* const team =
        ai ? ai->GetFireTeamAI(place.mCompany, place.mPlatoon, place.mFireTeam) : nullptr;
    return team && team->GetMembers().size() > 1 ? team : nullptr;
}

void TeamOrdersPanel::Refresh()
{
    constexpr std::uint32_t kHold = TextId(103, 38), kFollow = TextId(103, 39), kReady = TextId(103, 85);
    GetSimHumanForPanel("TeamOrdersPanel", 187, "TeamOrdersPanel");
    const OzeAIMgr* const ai = OzeAIMgr::Get();
    const FireTeamAI* const team = FindSquadAI();
    if (ai && ai->mOrderFlag) {
        ShowText(0, BFStrMgr::Get()->GetString(kReady));
    } else if (team) {
        const bool holds = team->mPrimaryOrderMode == FireTeamAI::kHold;
        ShowText(0, BFStrMgr::Get()->GetString(holds ? kHold : kFollow));
    } else {
        ShowText(0, " ");
    }
}
