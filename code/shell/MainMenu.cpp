#include "code/shell/MainMenu.h"

#include "code/main/OzeDataMgr.h"
#include "code/shell/MissionSelectPanel.h"
#include "code/shell/ShellMusic.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/sound/SndMgr.h"
#include "common/code/ui/BFRootContainer.h"
#include "common/code/ui/BFStrMgr.h"

namespace {

enum Screen : std::uint16_t {
    kSinglePlayer = 21,
    kMultiplayer = 22,
    kWelcome = 31,
    kMissionSelect = 32,
    kMods = 67,
    kModInfo = 68,
    kOptions = 69,
    kCredits = 70,
    kSavedGames = 71,
    kSavedGameInfo = 72,
    kCharacterEditor = 74
};
constexpr std::uint16_t kPanels[] = {kWelcome, kOptions,    kCredits,       kMods,
                                     kModInfo, kSavedGames, kSavedGameInfo, kCharacterEditor};

enum Button : std::uint16_t { // among the children
    kSinglePlayerButton = 1,
    kMultiplayerButton,
    kLoadGameButton,
    kOptionsButton,
    kModsButton,
    kUnusedButton,
    kCreditsButton,
    kQuitButton
};

enum SavedGamesMode : std::uint32_t { kToSave, kToLoad }; // the panel's user value

} // namespace

MainMenu::MainMenu() : ShellMenu(kPanels) {}

void MainMenu::SetVisible(bool on)
{
    ShellMenu::SetVisible(on);
    if (!on) {
        return;
    }
    if (BFComponent* const unused = GetChild(kUnusedButton)) {
        unused->SetVisible(false);
    }
    EnableButton(kMultiplayerButton, kMultiplayer);
    EnableButton(kLoadGameButton, kSavedGames);
    EnableButton(kOptionsButton, kOptions);
    EnableButton(kModsButton, kMods);
    ShowPanel(kWelcome, false);
    if (std::exchange(mShowsCredits, false)) {
        ShowPanel(kCredits, true);
        SelectButton(kCreditsButton);
    }
    const SndMgr* const sound = SndMgr::Get();
    const bool isMusicActive = sound && sound->IsMusicActive();
    const bool isBackFromMenu = IsChangingMenus() || BFScreen::Get()->GetBackScreen(GetId());
    if (isMusicActive || !isBackFromMenu) {
        PlayShellMusic(isMusicActive ? 1 : 0);
    }
    if (!isBackFromMenu) {
        EnterFrontEnd();
    }
    if (BFRootContainer::Get()->TakeQuitNotice()) {
        constexpr std::uint32_t kGameHasEnded = 104 << 20 | 49;
        BFRootContainer::Get()->ShowMessageBox(BFStrMgr::Get()->GetString(kGameHasEnded), GetId());
    }
}

void MainMenu::EnterFrontEnd() // at the start, and after each mission
{
    const BFRef<BFGameMessage> state = BFGameMessage::Create(kMsgSetGameState);
    const std::uint8_t mode = BFGameStateMgr::Get()->GetGameMode();
    state->AddUInt(BFGameStateMgr::MakeState(BFGameStateMgr::kTypeFrontEnd, mode));
    PostToLocalSlot(*state);
    PostToLocalSlot(*BFGameMessage::Create(kMsgStopNetwork));
    PostToLocalSlot(*BFGameMessage::Create(kMsgResetSession));
    OzeDataMgr::Get()->Reload(true, true);
}

void MainMenu::OnButton(std::uint16_t child)
{
    switch (child) {
    case kSinglePlayerButton:
        DeactivatePanelsExcept(-1);
        if (auto* const missions =
                dynamic_cast<MissionSelectPanel*>(BFScreen::Get()->GetChild(kMissionSelect))) {
            missions->StartAnew();
        }
        GoTo(kSinglePlayer, true);
        break;
    case kMultiplayerButton:
        DeactivatePanelsExcept(-1);
        GoTo(kMultiplayer, true);
        break;
    case kLoadGameButton:
        DeactivatePanelsExcept(kSavedGames);
        if (ShellPanel* const games = FindPanel(kSavedGames)) {
            games->SetUserValue(kToLoad);
        }
        ShowPanel(kSavedGames, true);
        ShowPanel(kSavedGameInfo, true);
        break;
    case kOptionsButton:
        DeactivatePanelsExcept(kOptions);
        ShowPanel(kOptions, true);
        break;
    case kModsButton:
        DeactivatePanelsExcept(kMods);
        ShowPanel(kMods, true);
        ShowPanel(kModInfo, true);
        break;
    case kCreditsButton:
        DeactivatePanelsExcept(kCredits);
        ShowPanel(kCredits, true);
        break;
    case kQuitButton:
        RevertSelection();
        AskToQuit();
        break;
    default:
        break;
    }
}

void MainMenu::AskToQuit()
{
    constexpr std::uint32_t kQuestion = 104 << 20 | 104;
    const auto quit = [](BFDialogBox&) { PostToLocalSlot(kMsgQuit, true); };
    BFRootContainer::Get()->ShowQuestionBox(
        {.text = BFStrMgr::Get()->GetString(kQuestion), .owner = GetId(), .onYes = quit});
}
