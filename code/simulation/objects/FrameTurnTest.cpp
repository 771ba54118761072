#include "code/simulation/objects/FrameTurn.h"

#include "common/code/framework/TestClock.h"
#include "common/code/framework/TestManagers.h"

#include <gtest/gtest.h>

namespace {

TEST(FrameTurn, EachOfManyObjectsHasItsTurn)
{
    constexpr float kPause = 0.15f; // too short for tests by all of them
    const TestManagers managers;
    const TestClock clock;
    FrameTurn turn;
    std::array<float, 20> lastTests{};
    for (int frame = 0; frame < 60; ++frame) {
        TestClock::Wait(16);
        const float now = BFClockMgr::Get()->GetTime();
        int tests = 0;
        for (float& last : lastTests) {
            if (now - last >= kPause && turn.Take(last)) {
                last = now;
                ++tests;
            }
        }
        EXPECT_LE(tests, 1);
    }
    EXPECT_GT(std::ranges::min(lastTests), 0.5f);
}

} // namespace
