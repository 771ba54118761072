/*
 * Tests path costs on a small grid whose squares are numbered row by row, so 14 is column 2 of row
 * 2. One search object serves all cases, which would expose leftovers of earlier searches.
 */
#include "common/code/core/AStarSearch.h"

#include <gtest/gtest.h>

#include <cmath>
#include <string_view>

namespace {

// A grid of 6 x 4 squares without diagonal steps. '#' is a wall, '~' is mud and costs 3 to enter.
constexpr std::string_view kField = ".....#"
                                    ".~##.."
                                    ".~.#.#"
                                    "...##.";
constexpr int kWidth = 6;

float FindCost(AStarSearch& search, int start, int goal)
{
    const auto expand = [](int place, const auto& reach) {
        for (const int step : {-kWidth, kWidth, -1, 1}) {
            const int next = place + step;
            // Sideways steps must stay in their row, or 11 and 12 would be neighbours across the
            // edge.
            const bool isInside = next >= 0 && next < int(kField.size()) &&
                                  (std::abs(step) == kWidth || next / kWidth == place / kWidth);
            if (isInside && kField[std::size_t(next)] != '#') {
                reach(next, kField[std::size_t(next)] == '~' ? 3.0f : 1.0f);
            }
        }
    };
    const auto estimate = [goal](int place) {
        // Each step costs at least 1, so this never exceeds the real cost: 4 from 14 to 0, where
        // the path costs 6.
        return float(std::abs(place % kWidth - goal % kWidth) + std::abs(place / kWidth - goal / kWidth));
    };
    return search.Find(start, goal, kField.size(), expand, estimate) ? search.GetCost(goal) : -1;
}

TEST(AStarSearch, FindsTheCheapestPathInRepeatedSearches)
{
    AStarSearch search;
    EXPECT_EQ(FindCost(search, 14, 0), 6) << "around the mud";
    EXPECT_EQ(search.GetParent(0), 6);
    // Six to reach square 0, then six more through 1, 2, 3, 4, 10 and 16.
    EXPECT_EQ(FindCost(search, 14, 16), 12);
    EXPECT_EQ(FindCost(search, 14, 14), 0);
    EXPECT_EQ(search.GetParent(14), AStarSearch::kNone);
    EXPECT_EQ(FindCost(search, 14, 23), -1) << "walled in";
}

} // namespace
