/*
 * Keeps the latest report of each round and builds ladders from them on demand. Take stores a row
 * of numbers per player and round; Answer has MakeLadder add up the finished rounds of one ladder,
 * then picks rows by place or by name and lays them out as a table. Since no totals are stored, a
 * corrected report changes the next answer without anything to undo.
 */
#include "tools/lobby/Ranking.h"

#include <algorithm>
#include <bit>
#include <functional>

namespace {

int GetLadder(int gameType) // Rivalry and Retrieval have their own
{
    constexpr int kOthers = 3;
    return gameType == 1 || gameType == 2 ? gameType : kOthers;
}

int GetStars(int score) // one more for each doubling
{
    // 42 points give 42 / 10 = 4, which is three bits wide: three stars. Scores below 10 give
    // none, and 320 or more give six.
    constexpr int kForOne = 10, kMost = 6;
    return std::min(kMost, int(std::bit_width(unsigned(std::max(score, 0)) / kForOne)));
}

} // namespace

void Ranking::Take(int gameType, int round, const JVMessageTree& results)
{
    constexpr std::uint32_t kFirstPlayer = 2, kPlayerValues = 4;
    Round& told = mRounds[round];
    // The old rows are taken out whole, so players missing from the new report vanish from the
    // round. They are still needed below for the clock at the first report.
    const auto before = std::exchange(told, {GetLadder(gameType), {}}).players;
    const JVMessageTree *player = nullptr, *values = nullptr;
    for (std::uint32_t i = kFirstPlayer; results.GetList(player, i); ++i) {
        std::string name;
        Values row{};
        if (!player->GetText(name, 0) || !player->GetList(values, kPlayerValues)) {
            continue;
        }
        for (std::uint32_t value = 0; value < kStart; ++value) {
            constexpr std::int32_t kMost = 100000; // limits what a host can claim
            // A number that is missing from the report stays 0.
            values->GetNumber(row[value], value);
            row[value] = std::clamp(row[value], -kMost, kMost);
        }
        const auto first = before.find(name);
        // With reports at 300 and 900 seconds the start stays 300, which makes 600 seconds of
        // play. A player without a row in the previous report starts at the current clock.
        row[kStart] = first == before.end() ? row[kClock] : first->second[kStart];
        if (row[kIsRanked] != 0) {
            told.players[name] = row;
        }
    }
}

std::vector<Ranking::Row> Ranking::MakeLadder(int ladder) const
{
    std::map<std::string, Row, AnyCase> players;
    for (const auto& [number, round] : mRounds) {
        for (const auto& [name, values] : round.players) {
            if (round.ladder != ladder || values[kOutcome] == 0) {
                continue; // the player has left, or the round goes on
            }
            // "Ann" and "ann" share one row, under the spelling that is met first.
            Row& row = players.try_emplace(name, Row{name, {}, 0, 0, 0, 0}).first->second;
            // Clock and start are summed like the rest: the difference of their sums is the total
            // time over all rounds.
            std::ranges::transform(row.sums, values, row.sums.begin(), std::plus());
            ++(values[kOutcome] > 0 ? row.won : row.lost);
        }
    }
    std::vector<Row> rows;
    for (auto& [name, row] : players) {
        constexpr int kForRound = 10, kForGoal = 5;
        const Values& sums = row.sums;
        // Two wins, 7 kills and 3 goals make 20 + 7 + 15 = 42.
        row.score = kForRound * row.won + sums[kKills] +
                    kForGoal * (sums[kBombs] + sums[kRescues] + sums[kSystems] + sums[kFlags]);
        rows.push_back(row);
    }
    // The rows come in order of name, and a stable sort keeps that order among equal scores. Equal
    // scores still get different places.
    std::ranges::stable_sort(rows, std::greater(), &Row::score);
    for (std::size_t i = 0; i < rows.size(); ++i) {
        rows[i].place = int(i) + 1;
    }
    return rows;
}

JVMessageTree Ranking::Answer(const JVMessageTree& question) const
{
    enum Selection { kAroundPlayer = 1, kFromPlace = 3, kFromPlaceFlagged = 5, kAroundPlayerFlagged = 7 };
    constexpr std::uint32_t kLadder = 3, kSelection = 4;
    std::int32_t id = 0, ladder = 0, kind = 0, first = 1, count = 0;
    const JVMessageTree *selection = nullptr, *selected = nullptr;
    question.GetNumber(id, 0);
    question.GetNumber(ladder, kLadder);
    if (!question.GetList(selection, kSelection) || !selection->GetNumber(kind, 0) ||
        !selection->GetList(selected, 1)) {
        return {};
    }
    std::vector<Row> rows = MakeLadder(ladder);
    const auto isCalled = [](const Row& row, const std::string& name) {
        return EqualsAnyCase(row.name, name);
    };
    std::string name;
    if (kind == kAroundPlayer || kind == kAroundPlayerFlagged) {
        selected->GetText(name, 0);
        selected->GetNumber(count, 1);
        const auto found = std::ranges::find_if(rows, [&](const Row& row) { return isCalled(row, name); });
        // Puts the player in the middle: place 10 with a count of 5 starts at 8 and ends at 12. A
        // player without a place gets the top of the ladder.
        first = found == rows.end() ? 1 : std::max(1, found->place - count / 2);
    } else if (kind == kFromPlace || kind == kFromPlaceFlagged) {
        selected->GetNumber(first, 0);
        selected->GetNumber(count, 1);
    } else {
        // The places were given before this, so the rows that remain keep their place in the whole
        // ladder. They stay in order of score, not in that of the question.
        std::erase_if(rows, [&](const Row& row) {
            bool isAsked = false;
            for (std::uint32_t i = 0; !isAsked && selected->GetText(name, i); ++i) {
                isAsked = isCalled(row, name);
            }
            return !isAsked;
        });
        count = int(rows.size());
    }

    JVMessageTree columns, lines;
    for (const char* const column :
         {"QUERY_RANK", "GLOBAL_RANK", "ALIAS", "SCORE", "GAME_RANK", "GAME_PLAYED", "RND_WON", "RND_LOST",
          "KILLS", "DEATHS", "TEAMKILLS", "ACCURACY", "BOMB_OBJ", "HOST_OBJ", "COMP_OBJ", "FLAG_CAPT",
          "PLAYTIME"}) {
        columns.AddList(JVList(column, ""));
    }
    // Places count from 1 and rows from 0. A first place beyond the ladder or a negative count
    // gives an empty table.
    const std::size_t start = std::min(std::size_t(std::max(first, 1) - 1), rows.size());
    const std::size_t end = std::min(start + std::size_t(std::max(count, 0)), rows.size());
    for (std::size_t i = start; i < end; ++i) {
        const Row& row = rows[i];
        const Values& sums = row.sums;
        // The values must follow the order of the column names above. The first counts within this
        // answer, the second is the place in the ladder. Accuracy is in whole percent, and the
        // maximum avoids a division by zero for players who never fired.
        lines.AddList(JVList(i - start + 1, row.place, row.name, row.score, GetStars(row.score),
                             row.won + row.lost, row.won, row.lost, sums[kKills], sums[kDeaths],
                             sums[kTeamKills], 100 * sums[kHits] / std::max(sums[kShots], 1), sums[kBombs],
                             sums[kRescues], sums[kSystems], sums[kFlags], sums[kClock] - sums[kStart]));
    }
    return JVList(1, JVList(id, 0, columns, lines));
}
