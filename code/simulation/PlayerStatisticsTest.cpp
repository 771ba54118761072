#include "code/simulation/PlayerStatistics.h"

#include <gtest/gtest.h>
#include <sstream>

namespace {

TEST(PlayerStatistics, CalculatesHitPercentageAndScore)
{
    const struct {
        std::int32_t shots, hits, percentage;
    } kCases[] = {{0, 0, 0}, {3, 1, 33}, {2, 1, 50}, {0, 1, 100}, {200, 1, 1}, {-1, 0, 0}, {1, -5, 0}};
    PlayerStatistics statistics;
    for (const auto& c : kCases) {
        statistics.mCounters[PlayerStatistics::kShots] = c.shots;
        statistics.mCounters[PlayerStatistics::kHits] = c.hits;
        EXPECT_EQ(statistics.GetHitPercentage(), c.percentage);
    }
    for (std::size_t i = 5; i <= 9; ++i) {
        statistics.mCounters[i] = 10;
    }
    statistics.mCounters[10] = 70;
    EXPECT_EQ(statistics.GetScore(), -20);
}

TEST(PlayerStatistics, AcceptsOtherNumbersOfCounters)
{
    for (const int count : {16, 17, 18}) {
        std::string bytes(1, char(count));
        for (int i = 0; i < count; ++i) {
            bytes += std::string("\1\0\0\0", 4);
        }
        std::istringstream in(bytes);
        PlayerStatistics statistics;
        statistics.ReadBin(in);
        EXPECT_EQ(statistics.mCounters[15], 1);
        EXPECT_EQ(statistics.mCounters[16], count == 16 ? 0 : 1);
        EXPECT_EQ(in.rdbuf()->in_avail(), count == 18 ? 4 : 0);
    }
}

} // namespace
