/*
 * Follows one move through both halves, its end and long after, then checks a move short enough to
 * finish within Set.
 */
#include "common/code/core/BFSmoothMove.h"

#include <gtest/gtest.h>

namespace {

TEST(BFSmoothMove, SpeedsUpThenSlowsDown)
{
    BFSmoothMove move;
    // The acceleration is 2, so after 1 second x is 1 and the speed 2.
    move.Set({0, 0, 0}, {8, 0, 0}, 4, 10);
    const struct {
        float time, x, speed;
    } kCases[] = {{10, 0, 0}, {11, 1, 2}, {12, 4, 4}, {13, 7, 2}, {14, 8, 0}, {99, 8, 0}};
    for (const auto& c : kCases) {
        move.Update(c.time);
        EXPECT_FLOAT_EQ(move.GetPosition().x, c.x) << c.time;
        EXPECT_FLOAT_EQ(move.GetVelocity().x, c.speed) << c.time;
    }
    move.Set({0, 0, 0}, {8, 0, 0}, 0.001f, 10);
    EXPECT_EQ(move.GetPosition().x, 8);
}

} // namespace
