#include "code/ai/TestTeam.h"
#include "code/ai/behaviors/agent/LocationBehavior.h"
#include "code/ai/behaviors/team/TeamLocationBehavior.h"
#include "code/ai/behaviors/team/TeamPathBehavior.h"
#include "code/ai/paths/NMPathFinder.h"
#include "code/data/ForceEntries.h"
#include "code/data/MissionFile.h"
#include "code/script/OzeScriptMgr.h"

#include <gmock/gmock.h>

namespace {

using testing::HasSubstr;

float GetDistance(const HumanAI& agent, const BFVector3& point)
{
    return FastSqrt((agent.mPosition - point).XY().LengthSquared());
}

NMPathFinder::Place GetPlace(const BFVector3& point)
{
    return {point, BFSimScene::Get()->FindRoomBelow(point, true, 0.1f)->GetID()};
}

TEST(Walking, TheGuardOfTheSampleMissionWalksHisRound)
{
    MissionFile mission;
    ASSERT_TRUE(mission.LoadEngine("assets/sample/mission/m01.mis"));
    const SetupFileTeamEntry* rounds = nullptr;
    for (const SetupFileTeamEntry& team : mission.mLists.Objects<SetupFileTeamEntry>()) {
        rounds = team.mName == "Rounds" ? &team : rounds;
    }
    ASSERT_TRUE(rounds && rounds->HasPlan());
    const auto* const actor = mission.mLists.Find<SetupFileActorEntry>(rounds->mActorIds[0]);
    ASSERT_TRUE(actor);

    TestTeam team(rounds->mName);
    const HumanAI& guard = team.Add(actor->mPositions[0].mPos, actor->mPositions[0].mFacing);
    OzeScriptMgr::Create()->BuildFireTeamAIPlan(*team, mission.mLists, *rounds->mPlanId);
    for (const BFVector3& point : {BFVector3{20.5f, 8.5f, 0}, {16.5f, 8.5f, 0}, {17.5f, 2.5f, 0}}) {
        float nearest = 100;
        for (int seconds = 0; seconds < 40 && nearest > 0.5f; ++seconds) {
            for (int i = 0; i < 10; ++i) {
                team.Live(0.1f);
                nearest = std::min(nearest, GetDistance(guard, point));
            }
        }
        EXPECT_LT(nearest, 0.5f) << point;
    }
    EXPECT_EQ(guard.mRoom->GetName(), "store");
    OzeScriptMgr::Destroy();
}

TEST(Walking, ATeamArrivesTogetherAndGivesUpWhereThereIsNoFloor)
{
    TestTeam team;
    HumanAI& first = team.Add({2, 9, 0});
    const HumanAI& second = team.Add({2, 10, 0});
    const BFVector3 goal = {11, 9.5f, 0};
    team->mBehaviors.PushBack(MakeBehavior<TeamLocationBehavior>(goal));
    team->mBehaviors.PushBack(MakeBehavior<TeamLocationBehavior>(BFVector3{-50, 0, 0}));
    team.Live(8);
    EXPECT_LT(std::min(GetDistance(first, goal), GetDistance(second, goal)), 1);
    EXPECT_LT(std::max(GetDistance(first, goal), GetDistance(second, goal)), 6);
    EXPECT_GT(BFVector3::Distance(first.mPosition, second.mPosition), 0.6f);
    EXPECT_TRUE(team->mBehaviors.IsEmpty());
    EXPECT_THAT(TestLog::Take(), HasSubstr("room not found for <-50, 0, 0>"));

    first.SetPace(AgentBody::kRun); // for the last steps he walks, and takes his pace back then
    first.mBehaviors.PushFront(LocationBehavior::To({2.5f, 9.5f, 0}));
    team.Live(1.5f);
    EXPECT_GT(first.mSimHuman->GetCurrentSpeed(), 3);
    team.Live(4);
    EXPECT_TRUE(first.mBehaviors.IsEmpty());
    EXPECT_EQ(first.mBody.mPace, AgentBody::kRun);
}

TEST(Walking, WaysLeadThroughDoorAndPassageAndRoundDangers)
{
    const TestTeam team;
    NMPathFinder finder(BFSimScene::Get()->GetNavMesh());
    BehaviorList way;
    EXPECT_NEAR(finder.FindPath(GetPlace({2.5f, 9.5f, 0}), GetPlace({20, 3, 0}), &way), 21, 0.5f);
    EXPECT_GE(way.GetSize(), 3u);
    EXPECT_NEAR(finder.FindPath(GetPlace({17.5f, 2.5f, 0}), GetPlace({20.5f, 8.5f, 0}), &way), 7, 0.2f);
    EXPECT_NEAR(finder.FindPath(GetPlace({2, 9, 0}), GetPlace({3, 9, 0}), &way), 1, 1e-3f);
    EXPECT_EQ(way.GetSize(), 1u);

    // These lie on edges of the mesh: from there too no way leads through a wall, or back and forth.
    EXPECT_NEAR(finder.FindPath(GetPlace({8, 9, 0}), GetPlace({18, 3, 0}), &way), 15, 0.5f);
    EXPECT_NEAR(finder.FindPath(GetPlace({18, 3, 0}), GetPlace({8, 9, 0}), &way), 15, 0.5f);

    const std::vector<DangerArea> dangers = {{{18, 6, 0}, 1}}; // the passage has no other side
    finder.mDangers = &dangers;
    EXPECT_GT(finder.FindPath(GetPlace({17.5f, 2.5f, 0}), GetPlace({20.5f, 8.5f, 0}), &way), 16);
}

} // namespace
