#include "code/shell/multiplayer/MatchMenus.h"

#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/shell/ShellRoot.h"
#include "code/shell/multiplayer/LeaveMatch.h"
#include "code/shell/multiplayer/MatchPanels.h"
#include "code/shell/multiplayer/MatchTexts.h"
#include "common/code/ui/BFStrMgr.h"

namespace {

using enum ShellRoot::Screen;

constexpr std::uint16_t kSpectatorPanels[] = {kCoopObjectivesPanel, kTeamScoreTable, kCoopScoreTable,
                                              kSoloScoreTable,      kTeamScorePanel, kSoloScorePanel,
                                              kOptionsMenu};
constexpr std::uint16_t kEquipmentPanels[] = {kClassListPanel, kLoadoutView, kEquipmentChooser};
constexpr std::uint16_t kPlayerPanels[] = {kTeamScoreTable, kCoopScoreTable,   kSoloScoreTable,
                                           kTeamScorePanel, kSoloScorePanel,   kOptionsMenu,
                                           kLoadoutView,    kEquipmentChooser, kClassListPanel};

enum Button : std::uint16_t {
    kMatchButton = 2,
    kOptionsButton,
    kResumeButton,
    kEndRoundButton, // the equipment button in MultiplayerGameMenu
    kEquipmentButton = kEndRoundButton,
    kQuitButton
};

} // namespace

void MatchMenu::SetVisible(bool on)
{
    ShellMenu::SetVisible(on);
    if (on) {
        EnableButton(kOptionsButton, kOptionsMenu);
        SetMenuTopText(IsLanGame() ? TextId(104, 120) : TextId(104, 128));
        ShowMatch(true);
        SelectButton(kMatchButton);
    }
}

void MatchMenu::Close()
{
    ShellMenu::Close();
    if (BFGameStateMgr::Get()->IsGameType7()) { // the round may have ended while the menu was open
        ShellRoot::Get()->ResumeHUD();
    }
}

void MatchMenu::ReturnToLinked()
{
    AskToLeaveMatch(GetId(), &LeaveMultiplayerGame);
}

void MatchMenu::ShowMatch(bool slides)
{
    const MatchScreen screen = mIsSpectator ? MatchScreen::kSpectator : MatchScreen::kInGame;
    for (const std::uint16_t panel : GetMatchPanels(screen, OzeStateMgr::Get()->GetGameInfo().mGameType)) {
        ShowPanel(panel, slides);
    }
}

MultiplayerSpectatorMenu::MultiplayerSpectatorMenu() : MatchMenu(kSpectatorPanels, true) {}

void MultiplayerSpectatorMenu::SetVisible(bool on)
{
    MatchMenu::SetVisible(on);
    if (on) {
        GetChild(kEndRoundButton)->SetVisible(OzeStateMgr::Get()->IsServer());
        GetChild(kEndRoundButton)->SetEnabled(!OzeRulesMgr::Get()->IsRoundOver());
    }
}

void MultiplayerSpectatorMenu::AskToEndRound()
{
    constexpr std::uint32_t kQuestion = TextId(104, 100);
    RevertSelection();
    ShellRoot::Get()->ShowQuestionBox({.text = BFStrMgr::Get()->GetString(kQuestion),
                                       .owner = GetId(),
                                       .onYes = [](BFDialogBox&) { OzeRulesMgr::Get()->EndRound(true); }});
}

void MultiplayerSpectatorMenu::OnButton(std::uint16_t child)
{
    switch (child) {
    case kMatchButton:
        DeactivatePanelsExcept(-1);
        ShowMatch(false);
        break;
    case kOptionsButton:
        DeactivatePanelsExcept(-1);
        ShowPanel(kOptionsMenu, false);
        break;
    case kResumeButton:
        LeaveNow();
        break;
    case kEndRoundButton:
        AskToEndRound();
        break;
    case kQuitButton:
        AskToQuit();
        break;
    default:
        break;
    }
}

MultiplayerGameMenu::MultiplayerGameMenu() : MatchMenu(kPlayerPanels, false) {}

void MultiplayerGameMenu::SetVisible(bool on)
{
    MatchMenu::SetVisible(on);
    if (on) {
        EnableButton(kEquipmentButton, kLoadoutView);
    }
}

void MultiplayerGameMenu::OnButton(std::uint16_t child)
{
    if (child == kQuitButton) {
        AskToQuit();
        return;
    }
    if (child == kResumeButton) {
        LeaveNow();
        return;
    }
    DeactivatePanelsExcept(-1);
    if (child == kMatchButton) {
        ShowMatch(false);
    } else if (child == kOptionsButton) {
        ShowPanel(kOptionsMenu, false);
    } else if (child == kEquipmentButton) {
        for (const std::uint16_t panel : kEquipmentPanels) {
            ShowPanel(panel, false);
        }
    }
}
