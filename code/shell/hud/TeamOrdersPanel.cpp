#include "code/shell/hud/TeamOrdersPanel.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/OzeAIMgr.h"
#include "code/ai/SquadOrders.h"
#include "code/ai/behaviors/team/TeamMoveToBehavior.h"
#include "code/shell/hud/HUDHintBox.h"
#include "common/code/ui/BFStrMgr.h"

namespace {

std::uint32_t GetOrderText(const OzeAIMgr& ai, const FireTeamAI& team)
{
    constexpr std::uint32_t kHold = TextId(103, 38), kFollow = TextId(103, 39), kGoThere = TextId(103, 64);
    const bool areSent =
        team.mBehaviors.ContainsType(TeamMoveToBehavior::kType) || ai.mCurrentOrder == OzeAIMgr::kEntryOrder;
    return areSent ? kGoThere : IsHolding(team) ? kHold : kFollow;
}

} // namespace

void TeamOrdersPanel::Refresh()
{
    constexpr std::uint32_t kReady = TextId(103, 85);
    GetSimHumanForPanel("TeamOrdersPanel", 187, "TeamOrdersPanel");
    const OzeAIMgr* const ai = OzeAIMgr::Get();
    const FireTeamAI* const team = FindSquadAI();
    if (ai && ai->mOrderFlag) {
        const BFString ready = BFStrMgr::Get()->GetString(kReady);
        // The second player has a game pad, so no key is named.
        ShowText(0, GetView() == 0 ? ready + " " + FillInKeyNames("%gocode%") : ready);
    } else if (ai && team) {
        ShowText(0, BFStrMgr::Get()->GetString(GetOrderText(*ai, *team)));
    } else {
        ShowText(0, " ");
    }
}
