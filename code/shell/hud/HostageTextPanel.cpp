#include "code/shell/hud/HostageTextPanel.h"

#include "code/ai/SquadOrders.h"
#include "code/main/OzeStateMgr.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/framework/ReplayMachines.h"
#include "common/code/ui/BFStrMgr.h"

const BFHandlerRow<HostageTextPanel> HostageTextPanel::kRows[] = {
    {kMsgHostageAttached, &HostageTextPanel::HandleAttached},
    {kMsgHostageHoldState, &HostageTextPanel::HandleHoldState},
    {kMsgPlayerHumanDied, &HostageTextPanel::HandleDeath},
    {kMsgResetMission, &HostageTextPanel::HandleResetMission},
};

void HostageTextPanel::Subscribe()
{
    HUDPanel::Subscribe();
    RegisterHandlers(*this, kRows);
}

void HostageTextPanel::Unsubscribe()
{
    HUDPanel::Unsubscribe();
    UnregisterHandlers(*this, kRows);
}

void HostageTextPanel::ReadOwn(const BFGameMessage& message, bool& value) const
{
    std::uint8_t slot = kNoPlayerSlot;
    bool isSet = false;
    if (message.Read(slot, isSet) && slot == GetOwnSlot(std::uint8_t(GetView()))) {
        value = isSet;
    }
}

void HostageTextPanel::HandleDeath(const BFGameMessage& message)
{
    if (IsForPlayer(message)) {
        Forget();
    }
}

std::uint32_t HostageTextPanel::GetTextId() const
{
    constexpr std::uint32_t kFollow = TextId(103, 34), kWait = TextId(103, 35);
    const SimHuman* const player = GetSimHumanForPanel("HostageTextPanel", 100, "HostageTextPanel");
    const OzeStateMgr& state = *OzeStateMgr::Get();
    if (!player) {
        return kNoString;
    }
    if (state.IsMultiplayer() || IsReplayPlaying()) {
        return !mHasHostage || !CanLeadHostages() ? kNoString : mFollows ? kFollow : kWait;
    }
    const FireTeamAI* const hostages = FindHostagesAI();
    return !hostages ? kNoString : IsHolding(*hostages) ? kWait : kFollow;
}

void HostageTextPanel::Refresh()
{
    if (const std::uint32_t id = GetTextId(); id != kNoString) {
        ShowText(0, BFStrMgr::Get()->GetString(id));
    }
}
