#include "code/shell/hud/TeamOrdersPanel.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/OzeAIMgr.h"
#include "code/ai/SquadOrders.h"
#include "common/code/ui/BFStrMgr.h"

void TeamOrdersPanel::Refresh()
{
    constexpr std::uint32_t kHold = TextId(103, 38), kFollow = TextId(103, 39), kReady = TextId(103, 85);
    GetSimHumanForPanel("TeamOrdersPanel", 187, "TeamOrdersPanel");
    const OzeAIMgr* const ai = OzeAIMgr::Get();
    const FireTeamAI* const team = FindSquadAI();
    if (ai && ai->mOrderFlag) {
        ShowText(0, BFStrMgr::Get()->GetString(kReady));
    } else if (team) {
        ShowText(0, BFStrMgr::Get()->GetString(IsHolding(*team) ? kHold : kFollow));
    } else {
        ShowText(0, " ");
    }
}
