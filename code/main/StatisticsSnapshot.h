#pragma once

#include "code/simulation/PlayerStatistics.h"

#include <vector>

// The players' statistics so far, which the host sends at intervals.
class StatisticsSnapshot : public BFStreamable {
public:
    static constexpr std::uint16_t kClassID = 71;
    struct Entry {
        std::uint8_t slot = 255;
        PlayerStatistics statistics;
        std::uint8_t playerClass = 0;
    };
    struct TeamTotals {
        std::int32_t score = 0, kills = 0;
    };

    std::uint16_t GetClassID() const override { return kClassID; }
    void ReadBin(std::istream& in) override;
    void WriteBin(std::ostream& out) const override;

    std::vector<Entry> mEntries;
    std::array<TeamTotals, 2> mTeams; // Corvale and mercenaries
};
