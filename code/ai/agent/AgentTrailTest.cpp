#include "code/ai/agent/AgentTrail.h"

#include <gtest/gtest.h>

TEST(AgentTrail, ContinuesAfterLoading)
{
    AgentTrail trail;
    trail.Add({20, 5, 0}, nullptr);
    trail.Add({19, 5, 0}, nullptr);
    trail.Walk({20.5f, 5, 0}, nullptr);
    EXPECT_EQ(trail.GetCount(), 2u);
    trail.Walk({21, 5, 0}, nullptr);
    EXPECT_EQ(trail.GetCount(), 3u);
}
