// ShellRoot's part in multiplayer games: their screens, the host's password prompt, and the ranks of players
// from the online service.
#include "code/main/OzeStateMgr.h"
#include "code/online/OzeLobbyClient.h"
#include "code/shell/ShellRoot.h"
#include "code/shell/multiplayer/LeaveMatch.h"
#include "code/shell/multiplayer/LobbyBox.h"
#include "code/shell/multiplayer/MatchTexts.h"
#include "code/shell/player/LoadoutProfile.h"
#include "code/shell/player/OwnPlayer.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/framework/display/OzeDisplayMgr.h"

using Root = ShellRoot;

const BFHandlerRow<Root> Root::kMatchRows[] = {
    {kMsgRoundEvent, &Root::OnMultiplayerState, 1}, // before the game changes its state
    {kMsgAskPassword, &Root::HandleAskPassword},
    {kMsgGameInfo, &Root::RequestPlayerRanks},
    {kMsgPlayerDetails, &Root::RequestPlayerRanks},
    {kMsgAssignTeam, &Root::HandleTeam, -10},             // after the player table has reset the equipment
    {kMsgSubmitPlayerDetails, &Root::RequestPlayerRanks}, // the host's only message about new players
    {kMsgLobbyEvent, &Root::OnPlayerRanks},
};

void Root::OnMultiplayerState(const BFGameMessage& message)
{
    struct Screen {
        std::int32_t event;
        std::uint16_t screen;
    };
    static constexpr Screen kScreens[] = {{BFGameStateMgr::kRoundJoined, kLoadingScreen},
                                          {BFGameStateMgr::kRoundReset, kReadyMenu},
                                          {BFGameStateMgr::kRoundWatched, kRoundEndMenu},
                                          {BFGameStateMgr::kRoundEnded, kRoundEndMenu}};
    std::int32_t event = -1;
    const auto found =
        message.Read(event) ? std::ranges::find(kScreens, event, &Screen::event) : std::end(kScreens);
    if (found == std::end(kScreens) || BFGameStateMgr::Get()->TestFlags(BFGameStateMgr::kUnattended)) {
        return;
    }
    if (event == BFGameStateMgr::kRoundReset) {
        mPlayerRanks.clear(); // the last round may have changed them
        RequestPlayerRanks(message);
    }
    if (event == BFGameStateMgr::kRoundWatched && OzeStateMgr::Get()->GetGameInfo().HasOneTeam()) {
        LoadoutProfile::LoadClassEquipment(); // the player may join on the mission's next map
    }
    CloseAll();
    UpdateFrontEndLayers();
    if (found->screen == kLoadingScreen) {
        PostToLocalSlot(kMsgShowScreen, found->screen);
    } else {
        OzeDisplayMgr::Get()->SetMenuMode(); // even over a running round
        DispatchMessageToLocal(kMsgShowScreen, found->screen);
    }
}

void Root::HandleAskPassword(const BFGameMessage& message)
{
    constexpr std::int16_t kLongest = 255; // a host's password may be longer than the menus allow
    std::int8_t player = 0;
    if (!message.Read(player)) {
        return;
    }
    const std::uint16_t owner = GetOpenScreens().empty() ? kNone : GetOpenScreens().back()->GetId();
    const auto reply = [player](const BFString& text) { PostToLocalSlot(kMsgPasswordReply, player, text); };
    LobbyBox::AskPassword(owner, reply, &LeaveMultiplayerGame, kLongest);
}

void Root::HandleTeam(const BFGameMessage& message)
{
    RequestPlayerRanks(message);
    if (IsAboutOwnPlayer(message) && FindVisible(kRoundEndMenu)) { // the ready room does this itself
        LoadoutProfile::LoadClassEquipment();
    }
}

// Queries the ranks of all players at once, by name. The answer arrives in OnPlayerRanks.
void Root::RequestPlayerRanks(const BFGameMessage&)
{
    constexpr const char* kProduct = "ZUREZUVU";
    constexpr int kOtherTypes = 3; // Rivalry and Retrieval have ladders of their own, 1 and 2
    OzeLobbyClient* const lobby = IsLanGame() ? nullptr : OzeLobbyClient::Get();
    if (!lobby) {
        return;
    }
    const OzeStateMgr& state = *OzeStateMgr::Get();
    const std::int32_t type = state.GetGameInfo().mGameType;
    std::map<std::uint8_t, Ranked> players;
    std::vector<std::string_view> names;
    for (std::uint8_t slot = 0; slot < kPlayerSlotCount; ++slot) {
        const int team = state.IsValidPlayerSlot(slot) ? state.GetGameInfo().GetTeamOfSlot(slot) : -1;
        if (team == OzeGameInfo::kCorvale || team == OzeGameInfo::kMercenaries) {
            players[slot].name = state.GetPlayer(slot).mDetails.mName.View();
            names.push_back(players[slot].name);
        }
    }
    const auto hasSameName = [](const auto& a, const auto& b) { return a.second.name == b.second.name; };
    if (std::ranges::equal(players, mPlayerRanks, hasSameName)) {
        return; // the players are still the same
    }
    mPlayerRanks = std::move(players);
    lobby->ReleaseResult(std::exchange(mRankRequest, 0));
    if (!names.empty() &&
        lobby->SetLadder(kProduct, 0, type == kRivalry || type == kRetrieval ? type : kOtherTypes)) {
        lobby->SelectPlayers(names);
        mRankRequest = lobby->SubmitLadderQuery();
    }
}

void Root::OnPlayerRanks(const BFGameMessage& message)
{
    std::uint32_t event = 0, request = 0, rows = 0;
    OzeLobbyClient* const lobby = OzeLobbyClient::Get();
    if (!message.Get(0, event) || event != kLobbyLadderAnswered || !message.Get(3, request) || request == 0 ||
        request != mRankRequest || !lobby || !lobby->GetRowCount(request, rows)) {
        return;
    }
    for (std::uint32_t row = 0; row < rows && lobby->SelectRow(request, row); ++row) {
        OzeLadderEntry entry;
        lobby->ReadLadderRow(request, entry);
        for (auto& [slot, player] : mPlayerRanks) {
            if (entry.mAlias.View() == player.name) {
                player.rank = entry.mGameRank;
            }
        }
    }
    PostToLocalSlot(kMsgPlayerRanksUpdated, GetOwnSlot());
}
