#include "code/ai/behaviors/agent/GuardPositionBehavior.h"

#include "code/ai/TestTeam.h"

#include <gtest/gtest.h>

namespace {

TEST(GuardPositionBehavior, LooksAtTheEnemysBodyInsteadOfTheFloor)
{
    constexpr BFVector3 kEnemy = {4, 9, 0};
    TestTeam team;
    HumanAI& agent = team.Add({10, 9, 0}, kBFPi);
    team.Live(0.1f);
    team->mThreats.Add({.mHuman = 1, .mPosition = kEnemy, .mTime = BFClockMgr::Get()->GetTime()});
    agent.mBehaviors.PushFront(GuardPositionBehavior::Watching(kEnemy, 0.5f));
    agent.mBehaviors.ProcessAgent(agent);
    agent.mLook.mGlanceDirection = {0, 1, 0};
    agent.mBehaviors.ProcessAgent(agent);
    EXPECT_GT(agent.mLook.mLookDirection.z, -0.1f);
}

} // namespace
