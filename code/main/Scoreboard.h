#pragma once

#include <cstdint>
#include <vector>

struct ScoreboardRow {
    std::uint8_t slot;
    std::int32_t kills, deaths, hitPercentage;
};

std::vector<ScoreboardRow> BuildScoreboardRanking(); // the players, best first
std::uint8_t GetFreeForAllWinner();                  // a player slot; 0 if nobody plays
