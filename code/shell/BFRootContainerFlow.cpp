#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeInputContext.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/framework/display/OzeDisplayMgr.h"
#include "common/code/ui/BFRootContainer.h"

namespace {

constexpr int kFrontEndWidth = 1024, kFrontEndHeight = 768;

using Root = BFRootContainer;

} // namespace

const BFHandlerRow<Root> Root::kRows[] = {
    {kMsgUiPrimaryDown, &Root::HandlePrimaryDown},
    {kMsgUiPrimaryUp, &Root::HandlePrimaryUp},
    {kMsgUiWheelUp, &Root::HandleWheel},
    {kMsgUiWheelDown, &Root::HandleWheel},
    {kMsgUiKey, &Root::HandleKey},
    {kMsgUiKeyRouting, &Root::HandleKey},
    {kMsgUiActivate, &Root::HandleForTopScreen},
    {kMsgUiBack, &Root::HandleForTopScreen},
    {kMsgShowScreen, &Root::HandleScreenMessage},
    {kMsgUiCommand, &Root::HandleScreenMessage},
    {kMsgUiScreenActivated, &Root::HandleScreenMessage},
    {kMsgCloseAllScreens, &Root::HandleCloseAll},
    {kMsgQuickLoad, &Root::HandleQuickLoad},
    {kMsgMenuKey, &Root::HandleMenuKey},
    {kMsgToggleConsole, &Root::HandleToggleConsole},
    {kMsgGameSaved, &Root::HandleSaveResult},
    {kMsgGameLoaded, &Root::HandleSaveResult},
    {kMsgMissionLoadFailed, &Root::HandleMissionLoadFailed},
    {kMsgShowHudText, &Root::HandleNotice},
    {kMsgShowTimedText, &Root::HandleNotice},
    {kMsgConnectionLost, &Root::OnPendingReason},
    {kMsgConnectFailed, &Root::OnPendingReason},
    {kMsgGameStateChanged, &Root::HandleGameState},
};

void Root::Subscribe()
{
    RegisterHandlers(*this, kRows);
}

void Root::Unsubscribe()
{
    BFScreen::Unsubscribe();
    UnregisterHandlers(*this, kRows);
}

BFContainer* Root::FindScreen(std::uint32_t index)
{
    BFComponent* const child = GetChild(index);
    return child ? child->AsContainer() : nullptr;
}

void Root::HandleForTopScreen(const BFGameMessage& message)
{
    if (!GetOpenScreens().empty()) {
        BFRef(GetOpenScreens().back())->HandleMessage(message);
    }
}

void Root::HandleGameState(const BFGameMessage& message)
{
    std::uint32_t state = 0;
    message.GetUInt(0, state);
    UpdateFrontEndLayers();
    if (BFGameStateMgr::HasGameType(state, BFGameStateMgr::kTypeFrontEnd)) {
        OnFrontEnd(std::uint8_t(state >> 8));
    } else if (BFGameStateMgr::HasGameType(state, BFGameStateMgr::kTypePlaying)) {
        OnInGame();
    }
}

void Root::OnInGame()
{
    OpenChild(GetChild(kHud), false);
    ResetInGameOverlays();
}

void Root::OnPendingReason(const BFGameMessage& message)
{
    if (std::int16_t reason = 0; message.GetShort(0, reason)) {
        mPendingReason = std::uint16_t(reason);
    }
}

void Root::OnFrontEnd(std::uint8_t screenCode)
{
    constexpr std::uint8_t kMainScreen = 0, kAfterRound = 0x10;
    SendLocalNotification(kInputMenu);
    PostToLocalSlot(kMsgBlockGameInput, false);
    if (screenCode != kMainScreen && screenCode != kAfterRound) {
        return;
    }
    OzeDisplayMgr::Get()->SetDisplayMode(kFrontEndWidth, kFrontEndHeight);
    if (BFContainer* const console = FindScreen(kConsole); console && console->IsVisible()) {
        CloseChild(*console, true);
    }
    for (const std::uint32_t layer : {kHint, kTimedText, kLastTextLayer}) {
        if (BFComponent* const text = GetChild(layer)) {
            text->SetVisible(false);
        }
    }
    mHiddenLayers = {};
    mHiddenByMenu.clear(); // of a mission that was left from there
}

void Root::UpdateFrontEndLayers()
{
    const std::uint8_t type = BFGameStateMgr::Get()->GetGameType();
    const bool areShown = type == BFGameStateMgr::kTypeFrontEnd || type == BFGameStateMgr::kTypeEnded;
    for (const std::uint32_t layer : {kBackground, kStatusLine}) {
        if (BFContainer* const screen = FindScreen(layer); screen && screen->IsVisible() != areShown) {
            areShown ? screen->Open() : screen->Close();
        }
    }
}

BFContainer* Root::GetInGameScreen()
{
    return FindScreen(BFGameStateMgr::Get()->IsMultiplayer() ? kMultiplayerMenu : kInGameMenu);
}

void Root::HandleMenuKey(const BFGameMessage& message)
{
    bool isPressed = false;
    message.GetBool(0, isPressed);
    const BFContainer* const roundEnd = FindScreen(kRoundEndScreen);
    if (isPressed || (roundEnd && roundEnd->IsVisible())) {
        return;
    }
    if (!BFGameStateMgr::Get()->IsGameType7()) {
        const auto open = GetOpenScreens(); // they may close
        for (const BFRef<BFContainer>& screen : open) {
            screen->HandleMessage(*BFGameMessage::Create(kMsgUiBackKey));
        }
    } else if (BFContainer* const menu = GetInGameScreen(); menu && menu->IsVisible()) {
        CloseInGameMenu(*menu);
    } else if (menu) {
        OpenInGameMenu(*menu);
    }
}

void Root::OpenInGameMenu(BFContainer& menu)
{
    const std::uint16_t below = GetOpenScreens().empty() ? kNone : GetOpenScreens().back()->GetId();
    for (const std::uint32_t child : {kHud, kLetterbox}) {
        if (BFComponent* const shown = FindVisible(child)) {
            shown->SetVisible(false);
            mHiddenByMenu.emplace_back(shown);
        }
    }
    SetLayersShown(false);
    if (!BFGameStateMgr::Get()->IsMultiplayer()) {
        BFGameStateMgr::Get()->PauseGame();
    }
    OpenChild(&menu, false);
    SetLink(menu.GetId(), below);
}

void Root::CloseInGameMenu(BFContainer& menu)
{
    if (BFContainer* const popup = GetTopPopup(); popup && popup != &menu) {
        CloseChild(*popup, true);
    }
    CloseChild(menu, true);
    CloseModal();
    ResumeHUD();
}

void Root::ResumeHUD()
{
    for (const BFRef<BFComponent>& hidden : std::exchange(mHiddenByMenu, {})) {
        hidden->SetVisible(true);
    }
    SetLayersShown(true);
    if (!BFGameStateMgr::Get()->IsMultiplayer()) {
        BFGameStateMgr::Get()->ResumeGame();
    }
}

void Root::HandleToggleConsole(const BFGameMessage& message)
{
    BFContainer* const console = FindScreen(kConsole);
    if (!console) {
        return;
    }
    bool opens = false;
    message.GetBool(0, opens);
    PostToLocalSlot(kMsgBlockGameInput, opens);
    if (opens) {
        SendLocalNotification(kInputConsole);
        OpenChild(console, false);
    } else if (console->IsVisible()) {
        CloseChild(*console, true);
        SendLocalNotification(BFGameStateMgr::Get()->IsGameType7() ? kInputOnFoot : kInputMenu);
    }
}

void Root::HandleSaveResult(const BFGameMessage& message)
{
    constexpr std::uint32_t kTexts = 103 << 20;
    constexpr std::uint32_t kSaved = kTexts | 29, kNotSaved = kTexts | 30;
    constexpr std::uint32_t kLoaded = kTexts | 31, kNotLoaded = kTexts | 33;
    constexpr float kSeconds = 3;
    bool isGood = false;
    message.GetBool(0, isGood);
    if (BFComponent* const text = GetChild(kTimedText)) {
        const bool wasSaved = message.GetID() == kMsgGameSaved;
        const BFRef<BFGameMessage> show = BFGameMessage::Create(kMsgShowTimedText);
        show->AddUInt(wasSaved ? (isGood ? kSaved : kNotSaved) : (isGood ? kLoaded : kNotLoaded));
        show->AddString("");
        show->AddFloat(kSeconds);
        text->HandleMessage(*show);
    }
}

void Root::HandleMissionLoadFailed(const BFGameMessage& message)
{
    std::uint32_t code = 0;
    if (message.GetUInt(0, code) && code == 0) {
        CloseAll();
        UpdateFrontEndLayers();
        OpenChild(GetChild(kMainMenu), false);
    }
}

void Root::HandleNotice(const BFGameMessage& message)
{
    if (BFComponent* const text = GetChild(kHint)) {
        text->HandleMessage(message);
    }
}
