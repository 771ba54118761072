/*
 * Runs the ready room, whose buttons switch between the match panels, the equipment and the
 * options. A start comes from the start button or from the player list and goes through StartGame,
 * which on the server of an online game also asks MayStart. StartGame only leaves for kNoScreen;
 * OnLeave then launches the match. Going back leads through a question to LeaveGame.
 */
#include "code/shell/multiplayer/ReadyGameMenu.h"

#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/online/OzeLobbyClient.h"
#include "code/shell/ShellMusic.h"
#include "code/shell/ShellPanel.h"
#include "code/shell/ShellRoot.h"
#include "code/shell/multiplayer/LeaveMatch.h"
#include "code/shell/multiplayer/MatchPanels.h"
#include "code/shell/multiplayer/MatchTexts.h"
#include "code/shell/player/OwnPlayer.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/ui/BFStrMgr.h"

namespace {

using enum ShellRoot::Screen;

constexpr std::uint16_t kEquipmentPanels[] = {kClassListPanel,   kCharacterView,          kLoadoutView,
                                              kEquipmentChooser, kEquipmentFacts,         kEquipmentName,
                                              kLoadoutActionBar, kCharacterSelectionPanel};
constexpr std::uint16_t kPanels[] = {
    kOptionsMenu,    kTeamReadyList,  kCoopReadyList,           kSoloReadyList,    kGameSettingsPanel,
    kChatPanel,      kClassListPanel, kCharacterView,           kLoadoutView,      kEquipmentChooser,
    kEquipmentFacts, kEquipmentName,  kCharacterSelectionPanel, kLoadoutActionBar, kLoadoutListPanel};

// The values are child indices and are also passed to GetChild, so they have to match the order of
// the menu's children.
enum Button : std::uint16_t { kMatchButton = 2, kEquipmentButton, kOptionsButton, kStartButton };

} // namespace

ReadyGameMenu::ReadyGameMenu() : LoadoutMenu(kPanels) {}

void ReadyGameMenu::SetVisible(bool on)
{
    LoadoutMenu::SetVisible(on);
    if (!on) {
        return;
    }
    PlayMenuMusic(1);
    EnableEquipment(true);
    EnableButton(kOptionsButton, kOptionsMenu);
    SetMenuTopText(IsLanGame() ? TextId(104, 120) : TextId(104, 123));
    SetTitleText(IsLanGame() ? TextId(104, 119) : TextId(104, 121));
    ShowMatch(true);
    SelectButton(kMatchButton);
    GetChild(kStartButton)->SetVisible(OzeStateMgr::Get()->IsServer());
}

// ReadyRoomPlayerList calls this with the opposite of the player's ready state, so a player has to
// take back "ready" to change equipment.
void ReadyGameMenu::EnableEquipment(bool on)
{
    EnableButton(kEquipmentButton, kLoadoutView, on);
}

void ReadyGameMenu::ShowMatch(bool slides)
{
    for (const std::uint16_t panel :
         GetMatchPanels(MatchScreen::kReadyRoom, OzeStateMgr::Get()->GetGameInfo().mGameType)) {
        ShowPanel(panel, slides);
    }
    ShowPanel(kGameSettingsPanel, slides);
    ShowPanel(kChatPanel, true);
}

void ReadyGameMenu::OnButton(std::uint16_t child)
{
    // This is handled before any panel is closed, because the start can be refused and the room
    // then has to stay as it is.
    if (child == kStartButton) {
        RevertSelection();
        StartGame();
        return;
    }
    DeactivatePanelsExcept(-1);
    switch (child) {
    case kMatchButton:
        ShowMatch(false);
        break;
    case kEquipmentButton:
        for (const std::uint16_t panel : kEquipmentPanels) {
            ShowPanel(panel, false);
        }
        break;
    case kOptionsButton:
        ShowPanel(kOptionsMenu, false);
        break;
    default:
        break;
    }
}

bool ReadyGameMenu::HandleMessage(const BFGameMessage& message)
{
    // While the chat panel is visible it gets the activation messages in place of the menu; all
    // other messages take the usual way.
    ShellPanel* const chat = message.GetID() == kMsgUiActivate ? FindPanel(kChatPanel) : nullptr;
    return chat && chat->IsVisible() ? chat->HandleMessage(message) : LoadoutMenu::HandleMessage(message);
}

void ReadyGameMenu::ReturnToLinked()
{
    // An open loadout list is closed first, so it takes a second step back to be asked about
    // leaving.
    if (const ShellPanel* const list = FindPanel(kLoadoutListPanel); list && list->IsVisible()) {
        CloseLoadoutList();
    } else {
        AskToLeaveMatch(GetId(), &ReadyGameMenu::LeaveGame);
    }
}

void ReadyGameMenu::LeaveGame()
{
    // There is no lobby room to leave in a LAN game. Online, the room is left before the game
    // itself is taken down.
    if (OzeLobbyClient* const lobby = IsLanGame() ? nullptr : OzeLobbyClient::Get()) {
        lobby->LeaveRoom();
    }
    LeaveMultiplayerGame();
}

bool ReadyGameMenu::MayStart()
{
    const OzeGameInfo& game = OzeStateMgr::Get()->GetGameInfo();
    ShellRoot& root = *ShellRoot::Get();
    // Only ranked games have to meet the start condition; others count as startable at once.
    const OzeRulesMgr::StartCondition condition =
        game.mIsRanked ? OzeRulesMgr::Get()->GetStartCondition() : OzeRulesMgr::kMayStart;
    if (condition != OzeRulesMgr::kMayStart) {
        // Text 39 or 40 explains the refusal. For any other condition the start is refused without
        // a message box.
        const std::uint32_t text = condition == OzeRulesMgr::kTooFewPlayers ? 39
                                   : condition == OzeRulesMgr::kUnevenTeams ? 40
                                                                            : 0;
        if (text != 0) {
            root.ShowMessageBox(BFStrMgr::Get()->GetString(TextId(104, text)), GetId());
        }
        SetOwnReady(false);
        return false;
    }
    OzeLobbyClient* const lobby = OzeLobbyClient::Get();
    // A failed call shows a message but doesn't hold the match back, since only the start
    // condition above returns false.
    if (lobby && !lobby->BeginRankedMatch(game.mGameType)) {
        root.ShowMessageBox(BFStrMgr::Get()->GetString(TextId(104, 29)), GetId());
    }
    if (lobby && game.mIsRanked) {
        lobby->SubmitAllPlayerStats(game);
    }
    return true;
}

void ReadyGameMenu::StartGame()
{
    // The player list calls StartGame on clients too when everybody is ready, so the music ends
    // there as well, while only the server goes on to change the screen.
    EndMusicWith(kMissionStartSound);
    if (OzeStateMgr::Get()->IsServer() && (IsLanGame() || MayStart())) {
        GoTo(kNoScreen, false);
    }
}

void ReadyGameMenu::OnLeave(std::uint16_t next)
{
    // The check for kNoScreen keeps the match from being launched when the host leaves the room
    // for another screen.
    if (next == kNoScreen && OzeStateMgr::Get()->IsServer()) {
        OzeStateMgr::Get()->LaunchMatch();
    }
}
