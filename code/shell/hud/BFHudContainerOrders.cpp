// The player's orders to the squad and to the hostages following it.
#include "code/ai/FireTeamAI.h"
#include "code/ai/OzeAIMgr.h"
#include "code/ai/SquadOrders.h"
#include "code/ai/agent/HumanAI.h"
#include "code/main/OzeInputMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/shell/hud/BFHudContainer.h"
#include "code/shell/hud/HUDStatus.h"
#include "code/shell/hud/OrderMenus.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/camera/SimCamera.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/framework/OzeInputContext.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/framework/ReplayMachines.h"
#include "common/code/framework/display/BFDisplayMgr.h"
#include "common/code/framework/display/BFScreenRegion.h"

namespace {

std::size_t GetView(const BFGameMessage& message, std::size_t index) // index of the player's number
{
    std::int32_t player = 0;
    message.Get(index, player);
    return player == 1 ? 1 : 0;
}

// Returns the human whose key press gives an order. Null on release, or if the human is dead.
const SimHuman* FindSpeaker(const BFGameMessage& message)
{
    std::int32_t id = -1;
    bool isPressed = false;
    if (!message.Get(0, id) || !message.Get(1, isPressed) || !isPressed) {
        return nullptr;
    }
    const HUDStatus& second = HUDStatus::Get(1);
    const HUDStatus& status = second.human && second.human->GetObjectID() == id ? second : HUDStatus::Get();
    return status.health != 0 ? status.human : nullptr;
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

HUDPopupMenu* BFHudContainer::GetMenu(Child menu, std::size_t view) const
{
    const std::uint32_t child = GetMenuChild(menu, view);
    return child < GetChildCount() ? dynamic_cast<HUDPopupMenu*>(mChildren[child].Get()) : nullptr;
}

void BFHudContainer::CloseMenus()
{
    CloseMenus(0);
    CloseMenus(1);
}

void BFHudContainer::CloseMenus(std::size_t view)
{
    bool wasOpen = false;
    for (const Child child : {kOrderMenu, kClearRoomMenu, kPlaceMenu, kGrenadeMenu}) {
        if (HUDPopupMenu* const menu = GetMenu(child, view); menu && menu->IsOpen()) {
            menu->SetVisible(false);
            wasOpen = true;
        }
    }
    if (!wasOpen) {
        return;
    }
    if (view == 0 && BFDisplayMgr::Get()) {
        BFScreenRegion::SetFullScreen();
    }
    const OzeSimulationMgr* const simulation = OzeSimulationMgr::Get();
    const SimCamera* const camera = simulation ? simulation->GetCamera(view) : nullptr;
    // A menu that hides the HUD restores the input context when it closes, but only for the first player.
    if ((IsVisible() || view != 0) && BFGameStateMgr::Get()->IsGameType7()) {
        SendLocalNotification(camera ? camera->GetViewMode() : kInputOnFoot, std::uint8_t(view));
    }
}

// The prompt is sent repeatedly while the player looks at an object, even while the menu is open.
void BFHudContainer::HandleOrderPrompt(const BFGameMessage& message)
{
    std::int32_t kind = 0;
    std::uint32_t options = 0;
    const std::size_t view = GetView(message, 2);
    auto* const menu = dynamic_cast<HUDOrderMenu*>(GetMenu(kOrderMenu, view));
    if (!menu || menu->IsOpen() || BFGameStateMgr::Get()->IsMultiplayer()) {
        return;
    }
    mHasOrder[view] = message.Read(kind, options) && menu->TakePrompt(std::uint32_t(kind), options);
}

void BFHudContainer::HandlePromptGone(const BFGameMessage& message)
{
    const std::size_t view = GetView(message, 0);
    mHasOrder[view] = false;
    if (const HUDPopupMenu* const menu = GetMenu(kOrderMenu, view); menu && menu->IsOpen()) {
        CloseMenus(view);
    }
}

void BFHudContainer::HandleOpenOrders(const BFGameMessage& message)
{
    const std::size_t view = GetView(message, 0);
    HUDPopupMenu* const menu = GetMenu(kOrderMenu, view);
    const HUDStatus& status = HUDStatus::Get(view);
    if (menu && mHasOrder[view] && IsVisible() && status.health != 0 && !IsReplayPlaying()) {
        PostToLocalSlot(kMsgStopHumanInput, status.human->GetObjectID());
        SendLocalNotification(kInputOrderMenu, std::uint8_t(view));
        menu->SetVisible(true);
    }
}

void BFHudContainer::HandleCloseOrders(const BFGameMessage& message)
{
    CloseMenus(GetView(message, 1));
}

// The second player has no pointer, only a game pad.
void BFHudContainer::SteerMenus()
{
    constexpr std::array kLastFirst = {kClearRoomMenu, kGrenadeMenu, kOrderMenu, kPlaceMenu};
    OzeInputMgr* const input = OzeInputMgr::Get();
    for (const int step : input ? input->GetPad().TakeMenuSteps() : std::vector<int>()) {
        for (const Child child : kLastFirst) {
            if (HUDPopupMenu* const menu = GetMenu(child, 1); menu && menu->IsOpen()) {
                menu->Steer(step);
                break;
            }
        }
    }
}

void BFHudContainer::HandleOpenPlaceOrders(const BFGameMessage& message)
{
    const std::size_t view = GetView(message, 1);
    HUDPopupMenu* const menu = GetMenu(kPlaceMenu, view);
    const HUDStatus& status = HUDStatus::Get(view);
    const FireTeamAI* const squad = GetSquad();
    if (menu && IsVisible() && status.health != 0 && !status.isScoped && !status.isOnLadder && squad &&
        squad->CountActiveMembers() > 1 && !OzeAIMgr::Get()->mSquadAIDisabled && !IsReplayPlaying()) {
        PostToLocalSlot(kMsgStopHumanInput, status.human->GetObjectID());
        SendLocalNotification(kInputAdvancedOrders, std::uint8_t(view));
        menu->SetVisible(true);
    }
}

void BFHudContainer::HandleSquadHold(const BFGameMessage& message)
{
    if (FireTeamAI* const squad = FindSpeaker(message) ? GetSquad() : nullptr) {
        SetHolding(*squad, !IsHolding(*squad));
    }
}

void BFHudContainer::HandleAssaultRecon(const BFGameMessage& message)
{
    if (FireTeamAI* const squad = FindSpeaker(message) ? GetSquad() : nullptr) {
        constexpr float kDelay = 1;
        const bool storms = squad->mSecondaryOrderMode == FireTeamAI::kAssault;
        squad->SetSecondaryOrderMode(storms ? FireTeamAI::kHoldFire : FireTeamAI::kAssault, kDelay);
    }
}

void BFHudContainer::HandleHostageHold(const BFGameMessage& message)
{
    if (const SimHuman* const player = FindSpeaker(message)) {
        AskHostages(*player);
    }
}

// Afterwards, the squad and the hostages either all hold or all follow.
void BFHudContainer::HandleAllHold(const BFGameMessage& message)
{
    const SimHuman* const player = FindSpeaker(message);
    if (!player) {
        return;
    }
    FireTeamAI* const squad = GetSquad();
    const FireTeamAI* const hostages = FindHostagesAI();
    const bool isAlone = !squad || squad->mAliveCount == 1;
    if (isAlone || (hostages && IsHolding(*hostages) == IsHolding(*squad))) {
        AskHostages(*player);
    }
    if (squad) {
        SetHolding(*squad, !IsHolding(*squad));
    }
}
