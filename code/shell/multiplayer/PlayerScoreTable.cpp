#include "code/shell/multiplayer/PlayerScoreTable.h"

#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/main/Scoreboard.h"
#include "code/shell/multiplayer/MatchPanels.h"
#include "code/shell/multiplayer/MatchTexts.h"
#include "code/shell/multiplayer/PlayerRows.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/ui/BFStrMgr.h"

namespace {

BFString GetRowText(std::uint8_t player)
{
    const OzeStateMgr& state = *OzeStateMgr::Get();
    const OzePlayerDetails& details = state.GetPlayer(player).mDetails;
    const PlayerStatistics& statistics = details.mStatistics;
    BFString text = GetPlayerName(player);
    if (!state.GetGameInfo().HasOneTeam()) {
        text += "\t" + ClassName(details.mPlayerClass);
    }
    for (const std::int32_t number :
         {statistics.mCounters[PlayerStatistics::kKills], statistics.mCounters[PlayerStatistics::kDeaths],
          statistics.GetScore(), statistics.GetHitPercentage()}) {
        text += "\t" + std::to_string(number);
    }
    return text + "%";
}

// In the order of the table; those of both teams follow each other.
std::vector<std::uint8_t> GetPlayers(std::uint32_t team)
{
    const OzeStateMgr& state = *OzeStateMgr::Get();
    std::vector<std::uint8_t> players;
    for (std::uint8_t player = 0; player < kPlayerSlotCount; ++player) {
        if (state.IsValidPlayerSlot(player) && state.GetGameInfo().GetTeamOfSlot(player) == int(team)) {
            players.push_back(player);
        }
    }
    return players;
}

std::vector<std::uint8_t> GetRankedPlayers()
{
    std::vector<std::uint8_t> players;
    for (const ScoreboardRow& row : BuildScoreboardRanking()) {
        const int team = OzeStateMgr::Get()->GetGameInfo().GetTeamOfSlot(row.slot);
        if (team == OzeGameInfo::kCorvale || team == OzeGameInfo::kMercenaries) {
            players.push_back(row.slot);
        }
    }
    return players;
}

} // namespace

void PlayerScoreTable::SetVisible(bool on)
{
    constexpr std::int32_t kAllOwn = -1;
    ShellPanel::SetVisible(on);
    mShown.clear();
    if (on) {
        PostToLocalSlot(kMsgStopControlledObjects, kAllOwn);
    }
    if (BFComponent* const outcome = FindChildByName("Outcome")) { // of a mission played together
        constexpr std::uint32_t kMissionFailed = TextId(103, 86);
        const bool isWon = OzeRulesMgr::Get()->GetWinner() == OzeGameInfo::kCorvale;
        outcome->SetText(BFStrMgr::Get()->GetString(kMissionFailed + isWon));
        outcome->SetVisible(OzeStateMgr::Get()->IsGameType9());
    }
}

void PlayerScoreTable::Refresh()
{
    std::vector<BFString> rows(GetChildCount()); // empty: not shown
    const auto fill = [&](const PlayerRows::Range& range, const std::vector<std::uint8_t>& players) {
        for (std::uint32_t i = 0; i < players.size() && range.first + i < range.end; ++i) {
            rows[range.first + i] = GetRowText(players[i]);
        }
    };
    const bool isForAll = OzeStateMgr::Get()->GetGameInfo().mGameType == kFreeForAll;
    const PlayerRows ranges = PlayerRows::Find(*this);
    fill(ranges.everybody, isForAll ? GetRankedPlayers() : std::vector<std::uint8_t>());
    fill(ranges.corvale, GetPlayers(OzeGameInfo::kCorvale));
    fill(ranges.mercenaries, GetPlayers(OzeGameInfo::kMercenaries));
    if (rows == mShown) {
        return;
    }
    ranges.Clear(*this);
    for (std::uint32_t i = 0; i < rows.size(); ++i) {
        if (!rows[i].IsEmpty()) {
            GetChild(i)->SetText(rows[i]);
            GetChild(i)->SetVisible(true);
        }
    }
    mShown = std::move(rows);
}

void PlayerScoreTable::Update()
{
    if (IsVisible()) {
        Refresh();
    }
    ShellPanel::Update();
}
