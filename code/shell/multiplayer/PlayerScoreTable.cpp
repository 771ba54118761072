/*
 * Rebuilds the text of the player rows on each update while the table is visible, but touches the
 * child components only if a text differs from the last refresh. A click on a column head changes
 * the sort state and empties the remembered texts, which makes the next update redraw rows and
 * heads. The chosen column and direction stay when the table is hidden and shown again.
 */
#include "code/shell/multiplayer/PlayerScoreTable.h"

#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/main/Scoreboard.h"
#include "code/shell/multiplayer/MatchPanels.h"
#include "code/shell/multiplayer/MatchTexts.h"
#include "code/shell/multiplayer/PlayerRows.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/ui/BFButton.h"
#include "common/code/ui/BFStrMgr.h"
#include "common/code/ui/BFTable.h"
#include "common/code/ui/BFWidgetMessage.h"

#include <algorithm>

namespace {

// Column 0 is the name, 1 the class and 2 to 5 are the four values of GetNumbers, in that order.
// Column 4 is thus number 4 - 2 = 2, the score.
constexpr std::uint32_t kClass = 1, kFirstNumber = 2, kColumnCount = 6; // the name comes first

const OzePlayerDetails& GetDetails(std::uint8_t player)
{
    return OzeStateMgr::Get()->GetPlayer(player).mDetails;
}

std::array<std::int32_t, kColumnCount - kFirstNumber> GetNumbers(std::uint8_t player)
{
    const PlayerStatistics& statistics = GetDetails(player).mStatistics;
    return {statistics.mCounters[PlayerStatistics::kKills], statistics.mCounters[PlayerStatistics::kDeaths],
            statistics.GetScore(), statistics.GetHitPercentage()};
}

BFString GetRowText(std::uint8_t player)
{
    BFString text = GetPlayerName(player);
    // Tabs separate the columns. With one team the class is left out, so such a row has five
    // columns instead of six.
    if (!OzeStateMgr::Get()->GetGameInfo().HasOneTeam()) {
        text += "\t" + ClassName(GetDetails(player).mPlayerClass);
    }
    for (const std::int32_t number : GetNumbers(player)) {
        text += "\t" + std::to_string(number);
    }
    // The hit percentage is the last number, so the sign at the end of the row belongs to it.
    return text + "%";
}

bool IsHead(const BFComponent& child)
{
    return child.GetComponentType() == BFComponent::kButton && child.GetName().Contains("Col");
}

// Returns the team's players in slot order.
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

// Keeps the order of the scoreboard ranking and drops slots that are in neither of the two teams.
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
    if (BFComponent* const outcome = FindChildByName("Outcome")) { // shows the result of co-op missions
        constexpr std::uint32_t kMissionFailed = TextId(103, 86);
        const bool isWon = OzeRulesMgr::Get()->GetWinner() == OzeGameInfo::kCorvale;
        // The flag adds 0 or 1 to the ID, so the text for a won mission has to follow directly
        // after the one for a failed mission.
        outcome->SetText(BFStrMgr::Get()->GetString(kMissionFailed + isWon));
        outcome->SetVisible(OzeStateMgr::Get()->IsGameType9());
    }
}

void PlayerScoreTable::Sort(std::vector<std::uint8_t>& players) const
{
    if (!mSortColumn) {
        return;
    }
    const auto sort = [&](const auto& getValue) {
        std::ranges::stable_sort(players, [&](std::uint8_t a, std::uint8_t b) {
            // Descending order swaps the operands instead of reversing the result. Together with
            // the stable sort this keeps players with equal values in their incoming order,
            // whichever direction is chosen.
            return mIsAscending ? getValue(a) < getValue(b) : getValue(b) < getValue(a);
        });
    };
    if (*mSortColumn >= kFirstNumber) {
        sort([column = *mSortColumn - kFirstNumber](std::uint8_t player) {
            return GetNumbers(player)[column];
        });
    } else {
        sort([column = *mSortColumn](std::uint8_t player) {
            BFString text = column == kClass ? ClassName(GetDetails(player).mPlayerClass)
                                             : GetDetails(player).mDisplayName;
            // Names and classes are compared in lower case, so that capitals don't affect the
            // order.
            text.MakeLower();
            return text;
        });
    }
}

void PlayerScoreTable::MarkHeads()
{
    ForEachChild([this](BFComponent& child) {
        if (IsHead(child)) {
            // An empty mSortColumn equals no value, so no head is marked until one has been
            // clicked.
            const bool isSorting = mSortColumn == child.GetUserValue();
            child.SetState(isSorting ? BFButton::kSelectedState : BFButton::kNormalState);
            BFTable::MarkHead(child, isSorting ? std::optional(mIsAscending) : std::nullopt);
        }
    });
}

bool PlayerScoreTable::HandleMessage(const BFGameMessage& message)
{
    const BFComponent* const clicked = GetClicked(message);
    if (!clicked || !IsHead(*clicked) || clicked->GetUserValue() >= kColumnCount) {
        return ShellPanel::HandleMessage(message);
    }
    const std::uint32_t column = clicked->GetUserValue();
    // This has to come before mSortColumn is overwritten, because it compares the old column with
    // the new one. A first click on column 4 sorts descending and a second one ascending, while
    // column 0 starts ascending.
    mIsAscending = mSortColumn == column ? !mIsAscending : column < kFirstNumber; // numbers: highest first
    mSortColumn = column;
    mShown.clear();
    return true;
}

void PlayerScoreTable::Refresh()
{
    // There is one entry for each child, at the child's own index, so rows and mShown can be
    // compared as a whole.
    std::vector<BFString> rows(GetChildCount()); // empty: not shown
    const auto fill = [&](const PlayerRows::Range& range, std::vector<std::uint8_t> players) {
        Sort(players);
        for (std::uint32_t i = 0; i < players.size() && range.first + i < range.end; ++i) {
            rows[range.first + i] = GetRowText(players[i]);
        }
    };
    const bool isForAll = OzeStateMgr::Get()->GetGameInfo().mGameType == kFreeForAll;
    const PlayerRows ranges = PlayerRows::Find(*this);
    fill(ranges.everybody, isForAll ? GetRankedPlayers() : std::vector<std::uint8_t>());
    fill(ranges.corvale, GetPlayers(OzeGameInfo::kCorvale));
    fill(ranges.mercenaries, GetPlayers(OzeGameInfo::kMercenaries));
    // After mShown has been cleared its size differs from that of rows, so a panel with children
    // gets past this check even if no player is listed.
    if (rows == mShown) {
        return;
    }
    // Clear hides all the rows first. The loop below shows only those with text, so rows of
    // players who have left stay hidden.
    ranges.Clear(*this);
    MarkHeads();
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
