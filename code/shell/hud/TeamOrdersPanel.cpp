#include "code/shell/hud/TeamOrdersPanel.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/OzeAIMgr.h"
#include "code/ai/SquadOrders.h"
#include "code/ai/behaviors/team/ClearRoomBehavior.h"
#include "code/ai/behaviors/team/TeamMoveToBehavior.h"
#include "code/shell/hud/HUDHintBox.h"
#include "common/code/ui/BFStrMgr.h"

std::uint32_t TeamOrdersPanel::GetTextId(const FireTeamAI& squad)
{
    constexpr std::uint32_t kHold = TextId(103, 38), kFollow = TextId(103, 39), kGoThere = TextId(103, 64),
                            kClear = TextId(2, 46), kLookAround = TextId(2, 47);
    // Not always the current behaviour: the squad first escapes from a grenade.
    if (const Behavior* const order = squad.mBehaviors.Find(ClearRoomBehavior::kType)) {
        const std::int32_t grenade = static_cast<const ClearRoomBehavior*>(order)->GetGrenadeKind();
        return grenade == ClearRoomBehavior::kSearch ? kLookAround : kClear;
    }
    const bool areSent = squad.mBehaviors.ContainsType(TeamMoveToBehavior::kType) ||
                         OzeAIMgr::Get()->mCurrentOrder == OzeAIMgr::kEntryOrder;
    return areSent ? kGoThere : IsHolding(squad) ? kHold : kFollow;
}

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
    } else if (team) {
        ShowText(0, BFStrMgr::Get()->GetString(GetTextId(*team)));
    } else {
        ShowText(0, " ");
    }
}
