/*
 * Lists the players in the ready room and turns clicks into changes of ready state or team, kicks
 * and friend requests. Enter finds the rows and registers the message handlers, and Leave undoes
 * both; mRows is set only in between. Messages about players end in RefreshRows, which rebuilds
 * the rows from the game state and then restores the selection. Once everybody is ready,
 * HandleReady has the owning ReadyGameMenu start the match.
 */
#include "code/shell/multiplayer/ReadyRoomPlayerList.h"

#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/shell/ShellRoot.h"
#include "code/shell/multiplayer/FriendsPanel.h"
#include "code/shell/multiplayer/GameSettingsPanel.h"
#include "code/shell/multiplayer/MatchPanels.h"
#include "code/shell/multiplayer/MatchTexts.h"
#include "code/shell/multiplayer/ReadyGameMenu.h"
#include "code/shell/player/OwnPlayer.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/ui/BFButton.h"
#include "common/code/ui/BFStrMgr.h"
#include "common/code/ui/BFWidgetMessage.h"

namespace {

constexpr std::uint32_t kReady = TextId(104, 3), kNotReady = TextId(104, 4);

BFString GetRowText(std::uint8_t player)
{
    const OzePlayerDetails& details = OzeStateMgr::Get()->GetPlayer(player).mDetails;
    const OzeGameInfo& game = OzeStateMgr::Get()->GetGameInfo();
    const BFString name = GetPlayerName(player) + "\t";
    const BFString ready = BFStrMgr::Get()->GetString(details.mIsReady ? kReady : kNotReady);
    if (game.HasOneTeam()) {
        return name + ready;
    }
    // If classes are not allowed, a blank fills the middle column, so that the ready text stays in
    // the third one.
    return name + (game.mAllowClasses ? ClassName(details.mPlayerClass) : BFString(" ")) + "\t" + ready;
}

} // namespace

const BFHandlerRow<ReadyRoomPlayerList> ReadyRoomPlayerList::kRows[] = {
    {kMsgSubmitPlayerDetails, &ReadyRoomPlayerList::HandlePlayers, -10}, // after the player table has changed
    {kMsgPlayerDetails, &ReadyRoomPlayerList::HandlePlayers, -10},
    {kMsgGameInfo, &ReadyRoomPlayerList::HandlePlayers, -10},
    {kMsgAssignTeam, &ReadyRoomPlayerList::HandlePlayers, -10},
    {kMsgPlayerRanksUpdated, &ReadyRoomPlayerList::HandlePlayers, -10},
    {kMsgSetPlayerReady, &ReadyRoomPlayerList::HandleReady, -10},
    {kMsgSlotLeavesTeam, &ReadyRoomPlayerList::HandleComing, -1},
    {kMsgSlotJoinsTeam, &ReadyRoomPlayerList::HandleComing, -1},
};

void ReadyRoomPlayerList::Unsubscribe()
{
    // The handlers refer to this object, so they are removed here too, in case Leave has not run
    // before.
    UnregisterHandlers(*this, kRows);
    ShellPanel::Unsubscribe();
}

void ReadyRoomPlayerList::Enter()
{
    // The panel check comes first, so a panel for another kind of game returns without calling
    // EnterOnce and stays inactive.
    if (!IsMatchPanel(MatchScreen::kReadyRoom, GetId()) || EnterOnce()) {
        return;
    }
    OzeStateMgr& state = *OzeStateMgr::Get();
    if (state.IsServer()) {
        // SwitchTeam does nothing while this is set, so the server clears it when the room is
        // entered.
        state.GetGameInfo().mInGame = 0;
    }
    // The rows and the selection have to be set before the handlers are registered, because these
    // call RefreshRows, which uses mRows unchecked and reads mSelected.
    mRows = PlayerRows::Find(*this);
    mSelected = kNoPlayerSlot;
    RegisterHandlers(*this, kRows);
    Listen(true);
    if (state.IsServer()) {
        // This precedes RefreshRows, so that machines promoted here already appear in the first
        // list.
        OzeRulesMgr::Get()->PromoteWaitingMachines(); // they joined during the last round
    }
    RefreshRows();
}

void ReadyRoomPlayerList::Leave()
{
    if (LeaveOnce()) {
        // Without rows, SetVisible and HandleMessage do no more than their base versions.
        mRows.reset();
        UnregisterHandlers(*this, kRows);
        Listen(false);
    }
}

void ReadyRoomPlayerList::SetVisible(bool on)
{
    ShellPanel::SetVisible(on);
    if (on && mRows) {
        const OzeGameInfo& game = OzeStateMgr::Get()->GetGameInfo();
        // Switching needs two sides and a free choice, so the button is off with one team, in
        // free-for-all and with automatic teams.
        const bool hasSides = !game.HasOneTeam() && game.mGameType != OzeGameInfo::kFreeForAll;
        EnableNamed("SwitchTeam", hasSides && !game.mAutoTeams);
        UpdateReadyButtons();
        RefreshRows();
    }
}

void ReadyRoomPlayerList::EnableNamed(const char* name, bool on)
{
    if (BFComponent* const child = FindChildByName(name)) {
        child->SetEnabled(on);
    }
}

// Requires mRows. The selection is restored last, because SelectPlayer looks for the player among
// the rows that are visible after filling. A player who is no longer listed is thereby deselected.
void ReadyRoomPlayerList::RefreshRows()
{
    const std::uint8_t selected = mSelected;
    mRows->Clear(*this);
    FillTeamRows(OzeGameInfo::kCorvale, mRows->corvale);
    FillTeamRows(OzeGameInfo::kMercenaries, mRows->mercenaries);
    // The second call goes on where the first one stopped. If the common rows are 10 to 25 and
    // Corvale has three players, these take 10 to 12, and the mercenaries start at 13.
    const std::uint32_t next = FillTeamRows(OzeGameInfo::kCorvale, mRows->everybody);
    FillTeamRows(OzeGameInfo::kMercenaries, {next, mRows->everybody.end});
    SelectPlayer(selected);
    ShellPanel* const page = GetOwner() ? GetOwner()->FindPanel(ShellRoot::kGameSettingsPanel) : nullptr;
    if (auto* const settings = dynamic_cast<GameSettingsPanel*>(page)) {
        settings->Show(&OzeStateMgr::Get()->GetGameInfo());
    }
}

std::uint32_t ReadyRoomPlayerList::FillTeamRows(std::uint32_t team, const PlayerRows::Range& rows)
{
    const OzeStateMgr& state = *OzeStateMgr::Get();
    std::uint32_t row = rows.first;
    // Filling stops at the end of the range, so players beyond the last row are not listed.
    for (std::uint8_t player = 0; player < kPlayerSlotCount && row < rows.end; ++player) {
        if (state.IsValidPlayerSlot(player) && state.GetGameInfo().GetTeamOfSlot(player) == int(team)) {
            BFComponent& line = *GetChild(row++);
            line.SetText(GetRowText(player));
            // The slot is kept in the row, because a click delivers only the component and
            // SelectPlayer has to get from it to the player.
            line.SetUserValue(player);
            line.SetVisible(true);
        }
    }
    return row;
}

void ReadyRoomPlayerList::SelectPlayer(std::uint8_t player)
{
    mSelected = kNoPlayerSlot;
    ForEachChild([this, player](BFComponent& child) {
        if (child.GetName().StartsWith("Player")) {
            // Hidden rows keep the user value of an earlier player, so without the visibility
            // check an outdated row could be selected.
            const bool isHe = child.IsVisible() && child.GetUserValue() == player;
            child.SetState(isHe ? BFButton::kSelectedState : BFButton::kNormalState);
            mSelected = isHe ? player : mSelected;
        }
    });
    UpdateRowButtons();
}

void ReadyRoomPlayerList::UpdateRowButtons()
{
    // Players on the own machine can't be kicked or added as friends. The test for a selection
    // comes first, so that no machine is looked up for kNoPlayerSlot.
    const bool isOther = mSelected != kNoPlayerSlot && GetMachineOfSlot(mSelected) != GetLocalMachine();
    EnableNamed("KickPlayer", isOther);
    EnableNamed("AddPlayer", isOther);
    if (BFComponent* const kick = FindChildByName("KickPlayer")) {
        // Kicking is offered on the server only, and adding friends only outside LAN games.
        // Visibility depends on the game, whereas the enabled state above depends on the
        // selection.
        kick->SetVisible(OzeStateMgr::Get()->IsServer());
    }
    if (BFComponent* const add = FindChildByName("AddPlayer")) {
        add->SetVisible(!IsLanGame());
    }
}

void ReadyRoomPlayerList::UpdateReadyButtons()
{
    const bool isReady = GetOwnDetails().mIsReady;
    EnableNamed("Ready", !isReady);
    EnableNamed("NotReady", isReady);
    if (auto* const menu = dynamic_cast<ReadyGameMenu*>(GetOwner())) {
        menu->EnableEquipment(!isReady);
    }
}

void ReadyRoomPlayerList::ToggleReady()
{
    SetOwnReady(!GetOwnDetails().mIsReady);
    UpdateReadyButtons();
    RefreshRows();
}

void ReadyRoomPlayerList::SwitchTeam()
{
    if (!OzeStateMgr::Get()->GetGameInfo().mInGame) {
        SwitchOwnTeam();
        UpdateReadyButtons();
    }
}

void ReadyRoomPlayerList::KickSelected()
{
    constexpr std::uint32_t kQuestion = TextId(104, 12);
    if (mSelected == kNoPlayerSlot) {
        return;
    }
    // The slot is copied into the callback, so selecting another row while the question is open
    // doesn't change who is kicked. The message names a machine, not a single slot.
    const auto kick = [player = mSelected](BFDialogBox&) {
        PostMessageToTeamMask2(kPlayerTableTeam, kMsgKickMachine, std::int8_t(GetMachineOfSlot(player)));
    };
    const BFString& name = OzeStateMgr::Get()->GetPlayer(mSelected).mDetails.mDisplayName;
    ShellRoot::Get()->ShowQuestionBox({.text = BFStrMgr::Get()->FormatWithText(kQuestion, name.GetText()),
                                       .owner = GetId(),
                                       .onYes = kick});
}

bool ReadyRoomPlayerList::HandleMessage(const BFGameMessage& message)
{
    const BFComponent* const clicked = GetClicked(message);
    if (!clicked || !mRows) {
        return ShellPanel::HandleMessage(message);
    }
    const std::string_view name = clicked->GetName();
    // "KickPlayer" and "AddPlayer" only end in "Player", so they pass this prefix test and are
    // handled further down.
    if (name.starts_with("Player")) {
        SelectPlayer(std::uint8_t(clicked->GetUserValue()));
    } else if (name == "Ready" || name == "NotReady") {
        ToggleReady();
    } else if (name == "SwitchTeam") {
        SwitchTeam();
    } else if (name == "KickPlayer") {
        KickSelected();
    } else if (name == "AddPlayer" && mSelected != kNoPlayerSlot) {
        AskToAddFriend(OzeStateMgr::Get()->GetPlayer(mSelected).mDetails.mName);
    }
    // With active rows, a click counts as handled even if no name matched or nobody was selected.
    return true;
}

void ReadyRoomPlayerList::OnLobbyEvent(LobbyEvent event, const BFGameMessage& message)
{
    if (event == kLobbyFriendAdded) {
        TellFriendRefused(message);
    }
}

void ReadyRoomPlayerList::HandlePlayers(const BFGameMessage&)
{
    RefreshRows();
    UpdateReadyButtons();
}

void ReadyRoomPlayerList::HandleReady(const BFGameMessage&)
{
    RefreshRows();
    UpdateReadyButtons();
    auto* const menu = dynamic_cast<ReadyGameMenu*>(GetOwner());
    // This also runs on clients; StartGame itself makes sure that only the server goes on.
    if (menu && OzeStateMgr::Get()->IsEverybodyReady()) {
        menu->StartGame();
    }
}

void ReadyRoomPlayerList::HandleComing(const BFGameMessage& message)
{
    std::uint8_t team = 0;
    // Messages without a readable team, or about a team other than the player table, change
    // nothing here.
    if (!message.Get(1, team) || team != kPlayerTableTeam) {
        return;
    }
    // Teams are balanced before the rows are refreshed, so that the list shows the new sides.
    OzeStateMgr::Get()->AutoBalanceTeams();
    if (message.GetID() == kMsgSlotJoinsTeam) {
        SubmitOwnDetails(); // the new player doesn't know them yet
    }
    RefreshRows();
}
