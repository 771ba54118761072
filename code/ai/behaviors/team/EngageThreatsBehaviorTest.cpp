#include "code/ai/behaviors/team/EngageThreatsBehavior.h"

#include "code/ai/TestTeam.h"
#include "code/ai/behaviors/agent/GuardPositionBehavior.h"
#include "code/ai/behaviors/agent/ScanBehavior.h"
#include "code/simulation/human/Alertness.h"

#include <gtest/gtest.h>

namespace {

// For each new position, two members fire and one watches, although all are already busy the second time.
TEST(EngageThreatsBehavior, WatchesTheEnemysNewPosition)
{
    TestTeam team;
    for (const float y : {8.0f, 9.0f, 10.0f}) {
        team.Add({2.5f, y, 0});
    }
    EngageThreatsBehavior behavior;
    const float now = BFClockMgr::Get()->GetTime();
    for (const BFVector3& enemy : {BFVector3{9, 9, 0}, BFVector3{9, 4, 0}}) {
        SCOPED_TRACE(enemy.y);
        team->mThreats.Clear();
        team->mThreats.Add({.mHuman = 1, .mPosition = enemy, .mTime = now + 1});
        EXPECT_FALSE(behavior.ProcessTeam(*team).done);
        int firing = 0, watching = 0;
        for (const BFRef<HumanAI>& member : team->GetMembers()) {
            firing += member->IsCurrentBehaviorType(ScanBehavior::kType);
            watching +=
                member->IsCurrentBehaviorType(GuardPositionBehavior::kType) &&
                static_cast<GuardPositionBehavior*>(member->mBehaviors.GetCurrent())->GetWatchPoint() ==
                    enemy;
        }
        EXPECT_EQ(firing, 2);
        EXPECT_EQ(watching, 1);
        TestClock::Wait(600);
    }
}

TEST(EngageThreatsBehavior, LeavesThoseWhoHaveGivenUpOnTheirKnees)
{
    TestTeam team;
    HumanAI& last = team.Add({2.5f, 8, 0});
    last.mMood.mSurrenderState = AgentMood::kGivenUp;
    last.SetAlertness(Alertness::kGivenUp);
    EXPECT_TRUE(EngageThreatsBehavior().ProcessTeam(*team).done);
    EXPECT_EQ(last.mControls.mAlertness, Alertness::kGivenUp);
}

} // namespace
