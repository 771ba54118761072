#include "code/shell/ShellRoot.h"

#include "code/data/MissionFile.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeGameMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/camera/SimCamera.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeInputContext.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/framework/display/OzeDisplayMgr.h"
#include "common/code/sound/SndMgr.h"
#include "common/code/ui/BFStrMgr.h"
#include "common/code/ui/OzeUIMgr.h"

namespace {

using Root = ShellRoot;
using State = BFGameStateMgr;

// The input context of a player in a mission while no menu covers it.
OzeInputContext GetMissionContext(std::uint8_t player = 0)
{
    const OzeSimulationMgr* const simulation = OzeSimulationMgr::Get();
    const SimCamera* const camera = simulation ? simulation->GetCamera(player) : nullptr;
    return simulation && simulation->IsFrozen() ? kInputMovie : camera ? camera->GetViewMode() : kInputOnFoot;
}

// Pauses or resumes a single-player game; matches always continue. A replay stays paused to block input.
void HoldGame(bool on)
{
    State& state = *State::Get();
    if (state.IsMultiplayer()) {
        return;
    }
    on || state.GetJournalInputStream() ? state.PauseGame() : state.ResumeGame();
    OzeGameMgr& game = *OzeGameMgr::Instance();
    if (game.IsHeld() == on) { // the end of a mission also releases it
        return;
    }
    on ? game.Hold() : game.Unhold();
    if (SndMgr* const sound = SndMgr::Get()) {
        on ? sound->StartFadeOut() : sound->StartFadeIn();
    }
}

void CloseFader()
{
    BFComponent* const fader = Root::Get()->GetChild(Root::kFader);
    if (BFContainer* const shown = fader ? fader->AsContainer() : nullptr) {
        shown->Close();
    }
}

} // namespace

const BFHandlerRow<Root> Root::kRows[] = {
    {kMsgQuickLoad, &Root::HandleQuickLoad},         {kMsgMenuKey, &Root::HandleMenuKey},
    {kMsgToggleConsole, &Root::HandleToggleConsole}, {kMsgGameSaved, &Root::HandleSaveResult},
    {kMsgGameLoaded, &Root::HandleSaveResult},       {kMsgMissionLoadFailed, &Root::HandleMissionLoadFailed},
    {kMsgShowHudText, &Root::HandleNotice},          {kMsgShowTimedText, &Root::HandleNotice},
    {kMsgConnectionLost, &Root::OnPendingReason},    {kMsgConnectFailed, &Root::OnPendingReason},
    {kMsgGameStateChanged, &Root::HandleGameState},  {kMsgFreezeWorld, &Root::HandleScene, -1},
};

void Root::Subscribe()
{
    BFRootContainer::Subscribe();
    RegisterHandlers(*this, kRows);
    RegisterHandlers(*this, kMatchRows);
}

void Root::Unsubscribe()
{
    BFRootContainer::Unsubscribe();
    UnregisterHandlers(*this, kRows);
    UnregisterHandlers(*this, kMatchRows);
}

void Root::HandleGameState(const BFGameMessage& message)
{
    std::uint32_t state = 0;
    if (!message.Get(0, state)) {
        return;
    }
    UpdateFrontEndLayers();
    switch (State::GetGameType(state)) {
    case State::kTypeFrontEnd:
        OnFrontEnd(std::uint8_t(state >> 8));
        break;
    case State::kTypeSynchronizing:
        OnMissionStart();
        break;
    case State::kTypeLoading:
        OnLoading();
        break;
    case State::kTypePlaying:
        OnInGame();
        break;
    case State::kTypeEnded:
        OnMissionEnd();
        break;
    default:
        break;
    }
}

void Root::OnMissionStart()
{
    CloseAll();
    if (!std::exchange(mIsShellUnloaded, true)) {
        UnloadShellScreens();
        ReleaseShellPictures();
    }
    State& state = *State::Get();
    state.PushState();
    PostToLocalSlot(kMsgSetGameState, State::ReplaceGameType(state.GetStateValue(), State::kTypeLoading));
}

void Root::OnLoading()
{
    const State& state = *State::Get();
    if (state.TestFlags(State::kUnattended)) {
        return; // the simulation loads the mission
    }
    HideTextLayers();
    CloseFader();
    CloseAll();
    OzeDisplayMgr::Get()->SetMissionMode();
    OpenChild(GetChild(kLoadingScreen), false);
    OzeUIMgr::Get()->Update(); // makes the loading screen visible before loading starts
    if (state.mIsLoading) {
        SendMessageToTeamMask0(kPlayersTeam, kMsgLoadGameFromBuffer);
    } else {
        SendMessageToTeamMask0(kPlayersTeam, kMsgLoadMission,
                               OzeDataMgr::Get()->GetActiveMission().GetPath());
    }
}

void Root::OnInGame()
{
    CloseAll();
    OzeDisplayMgr::Get()->SetMissionMode(); // a replay begins without a loading screen
    ShowWhatMenuHid();                      // a menu over the previous mission may still hide the HUD
    OpenChild(GetChild(kHud), false);
    ResetInGameOverlays();
    // A saved game may start with the view through a scope. In a match, the player's human is created later.
    for (std::uint8_t player = 0; player < 2; ++player) {
        SendLocalNotification(State::Get()->IsMultiplayer() ? kInputOnFoot : GetMissionContext(player),
                              player);
    }
}

void Root::OnMissionEnd()
{
    SetLayersShown(false);
    CloseFader();
    if (BFComponent* const bars = FindVisible(kLetterbox)) { // left over from an interrupted cut-scene
        bars->SetVisible(false);
    }
    PostToLocalSlot(kMsgBlockGameInput, false);
    SendLocalNotification(kInputMenu);
    SendLocalNotification(kInputMenu, 1); // otherwise the game pad would still fire
    OzeDisplayMgr::Get()->SetMenuMode();
    if (!State::Get()->IsMultiplayer()) {
        CloseAll();
        OpenChild(GetChild(kDebriefMenu), false);
    }
}

void Root::HideTextLayers()
{
    for (const std::uint32_t layer : {kHint, kTimedText, kLastTextLayer}) {
        if (BFComponent* const text = GetChild(layer)) {
            text->SetVisible(false);
        }
    }
    mHiddenLayers = {}; // they must not be restored later
}

void Root::OnPendingReason(const BFGameMessage& message)
{
    if (std::int16_t reason = 0; message.Read(reason)) {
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
    OzeDisplayMgr::Get()->SetMenuMode();
    CloseConsole();
    HideTextLayers();
    mHiddenByMenu.clear(); // components of the mission that was left
}

void Root::UpdateFrontEndLayers()
{
    const std::uint8_t type = BFGameStateMgr::Get()->GetGameType();
    const bool areShown = type == BFGameStateMgr::kTypeFrontEnd || type == BFGameStateMgr::kTypeEnded;
    for (const std::uint32_t layer : {std::uint32_t(kBackground), std::uint32_t(kStatusLine)}) {
        if (BFContainer* const screen = FindScreen(layer); screen && screen->IsVisible() != areShown) {
            areShown ? screen->Open() : screen->Close();
        }
    }
}

BFContainer* Root::GetInGameScreen()
{
    if (!BFGameStateMgr::Get()->IsMultiplayer()) {
        return FindScreen(kInGameMenu);
    }
    if (FindVisible(kMatchMenu)) { // keeps the open menu if the player dies or spawns
        return FindScreen(kMatchMenu);
    }
    const OzeSimulationMgr* const simulation = OzeSimulationMgr::Get();
    const SimCamera* const camera = simulation ? simulation->GetCamera(0) : nullptr;
    const bool isWaiting = FindVisible(kMatchWaitingMenu) || (camera && camera->IsSinglePlayerView());
    return FindScreen(isWaiting ? kMatchWaitingMenu : kMatchMenu);
}

// Panels don't count as open screens, so the chat line is closed separately.
bool Root::CloseChatLine()
{
    BFComponent* const chat = FindVisible(kChatPanel);
    return chat && chat->HandleMessage(*BFGameMessage::Create(kMsgUiBackKey));
}

void Root::HandleMenuKey(const BFGameMessage& message)
{
    bool isPressed = false;
    if (!message.Read(isPressed) || isPressed || CloseTopmost() || CloseChatLine() ||
        FindVisible(kRoundEndMenu)) {
        return;
    }
    if (!BFGameStateMgr::Get()->IsGameType7()) {
        const auto open = GetOpenScreens(); // a copy, as screens may close
        for (const BFRef<BFContainer>& screen : open) {
            screen->HandleMessage(*BFGameMessage::Create(kMsgUiBackKey));
        }
    } else if (BFContainer* const menu = GetInGameScreen(); menu && menu->IsVisible()) {
        CloseInGameMenu(*menu);
    } else if (menu) {
        OpenInGameMenu(*menu);
    }
}

void Root::HideBelowMenu()
{
    for (const std::uint32_t child :
         {std::uint32_t(kHud), std::uint32_t(kLetterbox), std::uint32_t(kFader)}) {
        const bool goesOn = child == kFader && State::Get()->IsMultiplayer(); // fades continue with the match
        if (BFComponent* const shown = FindVisible(child); shown && !goesOn) {
            shown->SetVisible(false);
            mHiddenByMenu.emplace_back(shown);
        }
    }
}

// What a cut-scene shows below the menu of a running match stays hidden until the menu closes.
void Root::HandleScene(const BFGameMessage&)
{
    if (const BFContainer* const menu = GetInGameScreen(); menu && menu->IsVisible()) {
        mHiddenByMenu.clear();
        HideBelowMenu();
    }
}

void Root::OpenInGameMenu(BFContainer& menu)
{
    CloseConsole(); // it may be open if the game has lost the focus, and would take the menu's keys
    const std::uint16_t below = GetOpenScreens().empty() ? kNone : GetOpenScreens().back()->GetId();
    HideBelowMenu();
    SetLayersShown(false);
    HoldGame(true);
    if (!OzeDisplayMgr::Get()->SuitsMenus()) {
        OzeDisplayMgr::Get()->SetMenuMode();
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

void Root::ShowWhatMenuHid()
{
    for (const BFRef<BFComponent>& hidden : std::exchange(mHiddenByMenu, {})) {
        hidden->SetVisible(true);
    }
}

void Root::ResumeHUD()
{
    OzeDisplayMgr::Get()->SetMissionMode(); // the options may have changed the resolution
    ShowWhatMenuHid();
    SetLayersShown(true);
    HoldGame(false);
    SendLocalNotification(GetMissionContext());
}

void Root::CloseConsole()
{
    if (BFContainer* const console = FindScreen(kConsole); console && console->IsVisible()) {
        CloseChild(*console, true);
    }
}

bool Root::IsInMenu()
{
    if (!State::Get()->IsGameType7()) {
        return true;
    }
    const BFContainer* const menu = GetInGameScreen();
    return menu && menu->IsVisible();
}

// A server's administrator may have to remove a player before the match can go on. The console stays closed
// while the player is typing or a dialog is open, as it would take their keys.
bool Root::MayOpenConsoleOverMenu() const
{
    const State& state = *State::Get();
    const BFComponent* const active = GetActiveChild();
    const bool isWriting = active && active->IsShown() && active->GetComponentType() == kTextEntry;
    return (state.IsServer() || state.IsClient()) && !isWriting && !GetModalScreen();
}

void Root::HandleToggleConsole(const BFGameMessage& message)
{
    BFContainer* const console = FindScreen(kConsole);
    bool opens = false;
    if (!console || !message.Read(opens) || (opens && IsInMenu() && !MayOpenConsoleOverMenu())) {
        return;
    }
    PostToLocalSlot(kMsgBlockGameInput, opens);
    if (opens) {
        SendLocalNotification(kInputConsole);
        OpenChild(console, false);
        return;
    }
    CloseConsole();
    SendLocalNotification(IsInMenu() ? kInputMenu : GetMissionContext());
}

void Root::HandleSaveResult(const BFGameMessage& message)
{
    constexpr std::uint32_t kSaved = TextId(103, 29), kNotSaved = TextId(103, 30), kLoaded = TextId(103, 31);
    constexpr std::uint32_t kTextFollows = 0xFFFFFFFF;
    constexpr float kSeconds = 3;
    bool isGood = false;
    BFComponent* const text = GetChild(kTimedText);
    if (message.Read(isGood) && text) {
        const bool wasSaved = message.GetID() == kMsgGameSaved;
        BFString told = BFStrMgr::Get()->GetString(!wasSaved ? kLoaded : isGood ? kSaved : kNotSaved);
        if (!wasSaved && !isGood) {
            told = OzeStateMgr::Get()->TakeLoadFailure();
        }
        text->HandleMessage(*BFGameMessage::Create(kMsgShowTimedText, kTextFollows, told, kSeconds));
    }
}

void Root::HandleMissionLoadFailed(const BFGameMessage& message)
{
    std::uint32_t code = 0;
    if (message.Read(code) && code == 0) {
        CloseAll();
        UpdateFrontEndLayers();
        OpenChild(GetChild(kMainMenu), false);
        ShowMessageBox(OzeStateMgr::Get()->TakeLoadFailure(), kMainMenu);
    }
}

void Root::HandleNotice(const BFGameMessage& message)
{
    std::int32_t player = 0; // the HUD shows the second player's notices
    message.Get(4, player);
    if (BFComponent* const text = player == 0 ? GetChild(kHint) : nullptr) {
        text->HandleMessage(message);
    }
}
