// What the player tells his squad, and the hostages who follow it.
#include "code/ai/FireTeamAI.h"
#include "code/ai/OzeAIMgr.h"
#include "code/ai/SquadOrders.h"
#include "code/ai/agent/HumanAI.h"
#include "code/main/OzeStateMgr.h"
#include "code/shell/hud/BFHudContainer.h"
#include "code/shell/hud/HUDStatus.h"
#include "code/shell/hud/OrderMenus.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/camera/SimCamera.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/framework/OzeInputContext.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/framework/display/BFDisplayMgr.h"
#include "common/code/framework/display/BFScreenRegion.h"

namespace {

// Of a key: whether it is for the player's own human, who can speak.
bool IsOrder(const BFGameMessage& message)
{
    bool isPressed = false;
    return message.Get(1, isPressed) && isPressed && HUDStatus::Get().health != 0;
}

FireTeamAI* GetSquad()
{
    const OzeAIMgr* const ai = OzeAIMgr::Get();
    return ai ? ai->GetLocalFireTeam() : nullptr;
}

void AskHostages(const SimHuman& player)
{
    if (CanLeadHostages()) {
        PostMessageToTeamMask2(kPlayersTeam, kMsgRequestHostageHold, player.GetControllerSlot());
    }
}

} // namespace

const BFHandlerRow<BFHudContainer> BFHudContainer::kOrderRows[] = {
    {kMsgShowOrderPrompt, &BFHudContainer::HandleOrderPrompt},
    {kMsgClearOrderPrompt, &BFHudContainer::HandlePromptGone},
    {kMsgOpenOrderMenu, &BFHudContainer::HandleOpenOrders},
    {kMsgCloseOrderMenu, &BFHudContainer::HandleCloseOrders},
    {kMsgOpenAdvancedOrders, &BFHudContainer::HandleOpenPlaceOrders},
    {kMsgCloseAdvancedOrders, &BFHudContainer::HandleCloseOrders},
    {kMsgToggleSquadHold, &BFHudContainer::HandleSquadHold},
    {kMsgToggleAssaultRecon, &BFHudContainer::HandleAssaultRecon},
    {kMsgToggleHostageHold, &BFHudContainer::HandleHostageHold},
    {kMsgToggleAllHold, &BFHudContainer::HandleAllHold},
};

HUDPopupMenu* BFHudContainer::GetMenu(Child child) const
{
    return child < GetChildCount() ? dynamic_cast<HUDPopupMenu*>(mChildren[child].Get()) : nullptr;
}

void BFHudContainer::CloseMenus()
{
    bool wasOpen = false;
    for (const Child child : {kOrderMenu, kClearRoomMenu, kPlaceMenu, kGrenadeMenu}) {
        if (HUDPopupMenu* const menu = GetMenu(child); menu && menu->IsOpen()) {
            menu->SetVisible(false);
            wasOpen = true;
        }
    }
    if (!wasOpen) {
        return;
    }
    if (BFDisplayMgr::Get()) {
        BFScreenRegion::SetFullScreen();
    }
    const OzeSimulationMgr* const simulation = OzeSimulationMgr::Get();
    const SimCamera* const camera = simulation ? simulation->GetCamera(0) : nullptr;
    if (IsVisible() && BFGameStateMgr::Get()->IsGameType7()) {
        SendLocalNotification(camera ? camera->GetViewMode() : kInputOnFoot);
    }
}

// It comes again and again while the player looks at something, also while the menu is open.
void BFHudContainer::HandleOrderPrompt(const BFGameMessage& message)
{
    std::int32_t kind = 0;
    std::uint32_t options = 0;
    auto* const menu = dynamic_cast<HUDOrderMenu*>(GetMenu(kOrderMenu));
    if (!menu || menu->IsOpen() || BFGameStateMgr::Get()->IsMultiplayer()) {
        return;
    }
    mHasOrder = message.Read(kind, options) && menu->TakePrompt(std::uint32_t(kind), options);
}

void BFHudContainer::HandlePromptGone(const BFGameMessage&)
{
    mHasOrder = false;
    if (const HUDPopupMenu* const menu = GetMenu(kOrderMenu); menu && menu->IsOpen()) {
        CloseMenus();
    }
}

void BFHudContainer::HandleOpenOrders(const BFGameMessage&)
{
    HUDPopupMenu* const menu = GetMenu(kOrderMenu);
    const HUDStatus& status = HUDStatus::Get();
    if (menu && mHasOrder && IsVisible() && status.health != 0) {
        PostToLocalSlot(kMsgStopHumanInput, status.human->GetObjectID());
        SendLocalNotification(kInputOrderMenu);
        menu->SetVisible(true);
    }
}

void BFHudContainer::HandleOpenPlaceOrders(const BFGameMessage&)
{
    HUDPopupMenu* const menu = GetMenu(kPlaceMenu);
    const HUDStatus& status = HUDStatus::Get();
    const FireTeamAI* const squad = GetSquad();
    if (menu && IsVisible() && status.health != 0 && !status.isScoped && !status.isOnLadder && squad &&
        squad->CountActiveMembers() > 1 && !OzeAIMgr::Get()->mSquadAIDisabled) {
        PostToLocalSlot(kMsgStopHumanInput, status.human->GetObjectID());
        SendLocalNotification(kInputAdvancedOrders);
        menu->SetVisible(true);
    }
}

void BFHudContainer::HandleSquadHold(const BFGameMessage& message)
{
    if (FireTeamAI* const squad = IsOrder(message) ? GetSquad() : nullptr) {
        SetHolding(*squad, !IsHolding(*squad));
    }
}

void BFHudContainer::HandleAssaultRecon(const BFGameMessage& message)
{
    if (FireTeamAI* const squad = IsOrder(message) ? GetSquad() : nullptr) {
        constexpr float kDelay = 1;
        const bool storms = squad->mSecondaryOrderMode == FireTeamAI::kAssault;
        squad->SetSecondaryOrderMode(storms ? FireTeamAI::kHoldFire : FireTeamAI::kAssault, kDelay);
    }
}

void BFHudContainer::HandleHostageHold(const BFGameMessage& message)
{
    if (IsOrder(message)) {
        AskHostages(*HUDStatus::Get().human);
    }
}

// Afterwards squad and hostages do the same.
void BFHudContainer::HandleAllHold(const BFGameMessage& message)
{
    if (!IsOrder(message)) {
        return;
    }
    const SimHuman& player = *HUDStatus::Get().human;
    FireTeamAI* const squad = GetSquad();
    const FireTeamAI* const hostages = FindHostagesAI();
    if (!squad || (hostages && IsHolding(*hostages) == IsHolding(*squad))) {
        AskHostages(player);
    }
    if (squad) {
        SetHolding(*squad, !IsHolding(*squad));
    }
}
