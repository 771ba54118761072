#include "code/shell/hud/TeamOrdersPanel.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/OzeAIMgr.h"
#include "code/ai/SquadOrders.h"
#include "code/shell/hud/HUDHintBox.h"
#include "common/code/ui/BFStrMgr.h"

void TeamOrdersPanel::Refresh()
{
    constexpr std::uint32_t kHold = TextId(103, 38), kFollow = TextId(103, 39), kReady = TextId(103, 85);
    GetSimHumanForPanel("TeamOrdersPanel", 187, "TeamOrdersPanel");
    const OzeAIMgr* const ai = OzeAIMgr::Get();
    const FireTeamAI* const team = FindSquadAI();
    if (ai && ai->mOrderFlag) {
        const BFString ready = BFStrMgr::Get()->GetString(kReady);
        ShowText(0, GetView() == 0 ? ready + " " + FillInKeyNames("%gocode%") : ready); // else by a game pad
    } else if (team) {
        ShowText(0, BFStrMgr::Get()->GetString(IsHolding(*team) ? kHold : kFollow));
    } else {
        ShowText(0, " ");
    }
}
