// Ranked matches: the host reports each player's results to the service.
#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/online/OzeLobbyClient.h"
#include "common/code/framework/BFClockMgr.h"

namespace {

bool CountsResults(const OzeGameInfo& game)
{
    return !game.HasOneTeam(); // cooperative missions aren't ranked
}

} // namespace

// Only a host can begin a match. mLeavers and the slot flags are reset only after the request has
// been sent, so a failure leaves them as they were.
bool OzeLobbyClient::BeginRankedMatch(int gameType)
{
    if (!IsHosting()) {
        return false;
    }
    if (!mIsMatchComplete) {
        MarkMatchStarted(); // completes the previous match first
    }
    // CreateGame sets mSquadA, and -1 means a game without squads. With game type 1, MapGameMode
    // gives 4 for squads and 1 otherwise.
    const bool isForSquads = mSquadA != -1;
    if (!LobbyRequest17(mSession.id, mSession.server, MapGameMode(gameType, isForSquads), isForSquads)) {
        return false;
    }
    mIsMatchComplete = false;
    mLeavers = 0;
    for (std::uint8_t slot = 0; slot < mIsSlotDone.size(); ++slot) {
        // Slots that are empty now count as done, so SubmitPlayerStats skips a player who takes
        // one later in the match.
        mIsSlotDone[slot] = !OzeStateMgr::Get()->IsValidPlayerSlot(slot);
    }
    return true;
}

// Completes the running match, once: mIsMatchComplete stops a second request. Without a match
// handle there is nothing to complete, which still counts as success.
bool OzeLobbyClient::MarkMatchStarted()
{
    if (IsHosting() && mMatchHandle != 0 && !mIsMatchComplete) {
        if (!LobbyRequest45(mSession.id, mSession.server)) {
            return false;
        }
        mIsMatchComplete = true;
    }
    return true;
}

void OzeLobbyClient::OnLobbyEvent62(int group, int server, int match)
{
    if (IsHosting()) {
        DeleteGameResults();
        CreateGameResults(match);
        LobbyRequest44(group, server);
        // The game info is read when the function runs, not when the event arrives.
        Later([this] { SubmitAllPlayerStats(OzeStateMgr::Get()->GetGameInfo()); });
    }
}

void OzeLobbyClient::OnLobbyReply45(int status, int, int, int)
{
    // Reads and clears the flag in one step, so one last report completes the match just once.
    const bool isLast = std::exchange(mIsLastReport, false);
    if (status == kJVSuccess && isLast) {
        Later([this] { MarkMatchStarted(); });
    }
}

void OzeLobbyClient::OnLobbyReply30(JVReplyKind, int, int)
{
    if (mIsLastReport) {
        LobbyRequest70(mSession.id, mSession.server);
        DeleteGameResults();
    }
}

// Sends the collected results and notes whether they are the last, which OnLobbyReply30 and
// OnLobbyReply45 act on.
void OzeLobbyClient::SetSessionFlag(bool isLast)
{
    if (IsHosting() && CountsResults(OzeStateMgr::Get()->GetGameInfo())) {
        SubmitGameResults(mSession.id, mSession.server);
        mIsLastReport = isLast;
    }
}

bool OzeLobbyClient::SubmitAllPlayerStats(const OzeGameInfo& info)
{
    for (std::uint8_t slot = 0; slot < mIsSlotDone.size(); ++slot) {
        SubmitPlayerStats(slot, info, 0);
    }
    return true;
}

bool OzeLobbyClient::SubmitPlayerStats(std::uint8_t slot, const OzeGameInfo& info, int done)
{
    using S = PlayerStatistics;
    const OzeStateMgr& state = *OzeStateMgr::Get();
    const int side = info.GetTeamOfSlot(slot);
    if (!CountsResults(info) || slot >= mIsSlotDone.size() || !state.IsValidPlayerSlot(slot) ||
        (side != OzeGameInfo::kCorvale && side != OzeGameInfo::kMercenaries) || mIsSlotDone[slot]) {
        return false;
    }
    // With 0, as from SubmitAllPlayerStats, the slot stays open and can be reported again.
    // OnPlayerLeaves passes 2, which closes it.
    mIsSlotDone[slot] = done != 0;
    const OzePlayerDetails& player = state.GetPlayer(slot).mDetails;
    const auto& counters = player.mStatistics.mCounters;
    const int winner = OzeRulesMgr::Get()->GetWinner();
    // The position in this array is the field number sent to the service, so the order must not
    // change. The fourth value is the outcome: 0 without a winner, 1 if the player's side won, -1
    // if it lost.
    const std::int32_t fields[] = {
        mMatchHandle,
        info.mIsRanked,
        side - int(OzeGameInfo::kCorvale),
        winner == -1     ? 0
        : winner == side ? 1
                         : -1,
        done,
        counters[S::kKills],
        counters[S::kDeaths],
        counters[S::kFriendlyKills],
        counters[S::kShots],
        counters[S::kHits],
        counters[S::kFirstScore],
        counters[S::kFirstScore + 2],
        counters[S::kFirstScore + 1],
        counters[S::kLastScore],
        std::int32_t(BFClockMgr::Get()->GetTime()),
        mLeavers,
        0,
    };
    for (std::uint32_t field = 0; field < std::size(fields); ++field) {
        SetGameResult(player.mName.View(), field, fields[field]);
    }
    return true;
}

void OzeLobbyClient::OnPlayerLeaves(std::uint8_t slot)
{
    constexpr int kLeft = 2;
    // Counted first, so the first player to leave is already reported with 1 leaver.
    ++mLeavers;
    SubmitPlayerStats(slot, OzeStateMgr::Get()->GetGameInfo(), kLeft);
}
