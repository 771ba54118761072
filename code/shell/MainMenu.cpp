#include "code/shell/MainMenu.h"

#include "code/main/OzeDataMgr.h"
#include "code/shell/MissionSelectPanel.h"
#include "code/shell/ShellMusic.h"
#include "code/shell/ShellRoot.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/sound/SndMgr.h"
#include "common/code/ui/BFStrMgr.h"

namespace {

using enum ShellRoot::Screen;

constexpr std::uint16_t kPanels[] = {kWelcomePanel, kOptionsMenu,   kCreditsPanel,     kModsPanel,
                                     kModInfoPanel, kSaveGamePanel, kSavePreviewPanel, kCharacterEditPanel};

enum Button : std::uint16_t { // child indices
    kSinglePlayerButton = 1,
    kMultiplayerButton,
    kLoadGameButton,
    kOptionsButton,
    kModsButton,
    kUnusedButton,
    kCreditsButton,
    kQuitButton
};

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
    EnableButton(kMultiplayerButton, kMultiplayerMenu);
    EnableButton(kLoadGameButton, kSaveGamePanel);
    EnableButton(kOptionsButton, kOptionsMenu);
    EnableButton(kModsButton, kModsPanel);
    if (std::exchange(mShowsCredits, false)) {
        ShowPanel(kCreditsPanel, true);
        SelectButton(kCreditsButton);
    } else {
        ShowPanel(kWelcomePanel, false);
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
    if (ShellRoot::Get()->TakeQuitNotice()) {
        constexpr std::uint32_t kGameHasEnded = TextId(104, 49);
        ShellRoot::Get()->ShowMessageBox(BFStrMgr::Get()->GetString(kGameHasEnded), GetId());
    }
}

void MainMenu::EnterFrontEnd() // runs at startup and after each mission
{
    const std::uint8_t mode = BFGameStateMgr::Get()->GetGameMode();
    PostToLocalSlot(kMsgSetGameState, BFGameStateMgr::MakeState(BFGameStateMgr::kTypeFrontEnd, mode));
    PostToLocalSlot(kMsgStopNetwork);
    PostToLocalSlot(kMsgResetSession);
    OzeDataMgr::Get()->Reload(true, true);
}

void MainMenu::OnButton(std::uint16_t child)
{
    switch (child) {
    case kSinglePlayerButton:
        DeactivatePanelsExcept(-1);
        if (auto* const missions =
                dynamic_cast<MissionSelectPanel*>(BFScreen::Get()->GetChild(kMissionSelectPanel))) {
            missions->StartAnew();
        }
        GoTo(kSinglePlayerMenu, true);
        break;
    case kMultiplayerButton:
        DeactivatePanelsExcept(-1);
        GoTo(kMultiplayerMenu, true);
        break;
    case kLoadGameButton:
        DeactivatePanelsExcept(kSaveGamePanel);
        ShowSavedGames(false);
        break;
    case kOptionsButton:
        DeactivatePanelsExcept(kOptionsMenu);
        ShowPanel(kOptionsMenu, true);
        break;
    case kModsButton:
        DeactivatePanelsExcept(kModsPanel);
        ShowPanel(kModsPanel, true);
        ShowPanel(kModInfoPanel, true);
        break;
    case kCreditsButton:
        DeactivatePanelsExcept(kCreditsPanel);
        ShowPanel(kCreditsPanel, true);
        break;
    case kQuitButton:
        AskToQuit();
        break;
    default:
        break;
    }
}
