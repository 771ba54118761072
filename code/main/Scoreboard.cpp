#include "code/main/Scoreboard.h"

#include "code/main/OzeStateMgr.h"

#include <algorithm>
#include <tuple>

std::vector<ScoreboardRow> BuildScoreboardRanking()
{
    using S = PlayerStatistics;
    const OzeStateMgr& state = *OzeStateMgr::Get();
    std::vector<ScoreboardRow> rows;
    for (std::uint8_t slot = 0; slot < kPlayerSlotCount; ++slot) {
        if (state.IsValidPlayerSlot(slot)) {
            const S& statistics = state.GetPlayer(slot).mDetails.mStatistics;
            rows.push_back({slot, statistics.mCounters[S::kKills], statistics.mCounters[S::kDeaths],
                            statistics.GetHitPercentage()});
        }
    }
    std::ranges::stable_sort(rows, std::greater(), [](const ScoreboardRow& row) {
        return std::tuple(row.kills, -row.deaths, row.hitPercentage);
    });
    return rows;
}

std::uint8_t GetFreeForAllWinner()
{
    const std::vector<ScoreboardRow> rows = BuildScoreboardRanking();
    return rows.empty() ? std::uint8_t(0) : rows.front().slot;
}
