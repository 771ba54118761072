#include "code/shell/multiplayer/HostGameMenu.h"

#include "code/main/OzeStateMgr.h"
#include "code/shell/ShellMusic.h"
#include "code/shell/ShellPanel.h"
#include "code/shell/ShellRoot.h"
#include "code/shell/multiplayer/HostSettingsPage.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/network/BFGameInfoMgr.h"

namespace {

using enum ShellRoot::Screen;

constexpr std::uint16_t kPanels[] = {kOptionsMenu,       kHostSettingsPanel,  kHostSearchPanel,
                                     kGameSettingsPanel, kCharacterEditPanel, kCustomCharacterPanel};

enum Button : std::uint16_t { kHostButton = 2, kFindButton, kOptionsButton, kCharactersButton, kStartButton };

} // namespace

HostGameMenu::HostGameMenu() : ShellMenu(kPanels) {}

void HostGameMenu::SetVisible(bool on)
{
    constexpr std::uint8_t kNobodyYet = 4, kDetail = 0x14;
    if (on) { // before the panels read the state
        OzeStateMgr& state = *OzeStateMgr::Get();
        PostToLocalSlot(kMsgSetGameState,
                        BFGameStateMgr::MakeState(BFGameStateMgr::kTypeFrontEnd, kNobodyYet, kDetail));
        state.ClearPlayerTable();
        state.GetGameInfo().Reset();
        mIsHosting = false;
    }
    ShellMenu::SetVisible(on);
    if (on) {
        PlayMenuMusic(1);
        EnableButton(kOptionsButton, kOptionsMenu);
        EnableButton(kCharactersButton, kCustomCharacterPanel);
        ShowPanel(kHostSettingsPanel, true);
        SelectButton(kHostButton);
        GetChild(kStartButton)->SetEnabled(true);
    }
}

void HostGameMenu::Show(std::initializer_list<std::uint16_t> panels)
{
    DeactivatePanelsExcept(-1);
    for (const std::uint16_t panel : panels) {
        ShowPanel(panel, false);
    }
    GetChild(kStartButton)->SetEnabled(*panels.begin() == kHostSettingsPanel);
}

void HostGameMenu::OnButton(std::uint16_t child)
{
    switch (child) {
    case kHostButton:
        Show({kHostSettingsPanel});
        break;
    case kFindButton:
        Show({kGameSettingsPanel, kHostSearchPanel});
        break;
    case kOptionsButton:
        Show({kOptionsMenu});
        break;
    case kCharactersButton:
        Show({kCharacterEditPanel, kCustomCharacterPanel});
        break;
    case kStartButton:
        Start();
        break;
    default:
        break;
    }
}

void HostGameMenu::Start()
{
    BFGameInfoMgr::Get()->StopBrowsing();
    BFGameInfoMgr::Get()->StopAdvertising();
    if (ShellPanel* const pages = FindPanel(kHostSettingsPanel)) {
        ApplyHostSettings(*pages);
    }
    OzeStateMgr::Get()->GetGameInfo().NewMatch();
    mIsHosting = true;
    GoTo(kNoScreen, false);
}

void HostGameMenu::OnLeave(std::uint16_t next)
{
    if (next == kNoScreen && std::exchange(mIsHosting, false)) {
        OzeStateMgr::Get()->HostGame();
    }
}
