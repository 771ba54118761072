/*
 * Checks both ways in which flags rearrange triangle strips, using strips short enough to follow
 * by hand.
 */
#include "common/code/scene/geometry/BFTriangleStrips.h"

#include <gtest/gtest.h>

namespace {

using Indices = std::vector<std::uint32_t>;
using Flags = std::vector<std::uint8_t>;

struct Case {
    const char* name;
    BFTriangleStrips strips;
    Flags flags;
    BFTriangleStrips split, joined;
};

// Flag 4 is kRestart and 8 is kReversed. `split` has a length for each strip, while `joined` holds
// a single strip that includes the bridges.
const Case kCases[] = {
    {"a pair of marks starts a new strip",
     {{4}, {10, 11, 12, 13}},
     {0, 4, 4, 0},
     {{1, 3}, {10, 11, 12, 13}},
     {{7}, {10, 10, 11, 11, 11, 12, 13}}},
    {"the second is reversed after an odd first",
     {{3, 3}, {1, 2, 3, 4, 5, 6}},
     {0, 0, 0, 8, 0, 0},
     {{3, 3}, {1, 2, 3, 6, 5, 4}},
     {{9}, {1, 2, 3, 3, 6, 6, 6, 5, 4}}},
    {"even ones need a shorter bridge",
     {{4, 4}, {1, 2, 3, 4, 5, 6, 7, 8}},
     {0, 0, 0, 0, 0, 0, 0, 0},
     {{4, 4}, {1, 2, 3, 4, 5, 6, 7, 8}},
     {{10}, {1, 2, 3, 4, 4, 5, 5, 6, 7, 8}}},
    {"an empty one adds nothing", {{0, 3}, {1, 2, 3}}, {0, 0, 0}, {{0, 3}, {1, 2, 3}}, {{3}, {1, 2, 3}}},
};

TEST(BFTriangleStrips, MarksStartNewStrips)
{
    for (const Case& c : kCases) {
        SCOPED_TRACE(c.name);
        EXPECT_EQ(c.strips.Split(c.flags), c.split);
        EXPECT_EQ(c.strips.SplitAndJoin(c.flags), c.joined);
    }
}

TEST(BFTriangleStrips, MarksRepeatIndicesInOlderFiles)
{
    const BFTriangleStrips strips = {{5, 2}, {1, 2, 3, 4, 5, 6, 7}};
    const BFTriangleStrips repeated = {{8, 2}, {1, 2, 3, 3, 3, 4, 4, 5, 6, 7}};
    // The marks are on indices 4 and 5. They repeat 3 twice, as three indices precede it, and 4
    // once, as there are six by then.
    const Flags flags = {0, 0, 0, 1, 1, 0, 0};
    EXPECT_EQ(strips.Repeat(flags), repeated);
    // A pair at the very start has no index before it to repeat.
    EXPECT_EQ(strips.Repeat(Flags{1, 1, 0, 0, 0, 0, 0}), std::nullopt);
}

} // namespace
