#include "code/ai/TestTeam.h"
#include "code/ai/behaviors/agent/LocationBehavior.h"
#include "code/ai/behaviors/team/TeamLocationBehavior.h"
#include "code/ai/behaviors/team/TeamPathBehavior.h"
#include "code/ai/paths/NMPathFinder.h"
#include "code/data/ForceEntries.h"
#include "code/data/MissionFile.h"
#include "code/script/OzeScriptMgr.h"

#include <array>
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

// A team of a sample mission with its people and its plan.
class Patrol {
public:
    Patrol(const MissionFile& mission, const char* name) : mTeam(name)
    {
        OzeScriptMgr::Create();
        for (const SetupFileTeamEntry& team : mission.mLists.Objects<SetupFileTeamEntry>()) {
            if (team.mName != name) {
                continue;
            }
            for (const std::uint32_t id : team.mActorIds) {
                const auto& place = mission.mLists.Find<SetupFileActorEntry>(id)->mPositions[0];
                mTeam.Add(place.mPos, place.mFacing);
            }
            OzeScriptMgr::Get()->BuildFireTeamAIPlan(*mTeam, mission.mLists, *team.mPlanId);
        }
    }
    ~Patrol() { OzeScriptMgr::Destroy(); }
    Patrol(const Patrol&) = delete;
    Patrol& operator=(const Patrol&) = delete;

    // Waits until a member reaches the point, for so many seconds at most. Returns the shortest distance.
    float WaitAt(const BFVector3& point, int seconds) const
    {
        constexpr float kThere = 0.5f;
        float nearest = 100;
        for (int i = 0; i < seconds * 10 && nearest > kThere; ++i) {
            mTeam.Live(0.1f);
            for (const BFRef<HumanAI>& member : mTeam->GetMembers()) {
                nearest = std::min(nearest, GetDistance(*member, point));
            }
        }
        return nearest;
    }
    const TestTeam& GetTeam() const { return mTeam; }

private:
    TestTeam mTeam;
};

TEST(Walking, GuardsPatrolTheirPaths)
{
    struct Case {
        const char *file, *team;
        std::vector<BFVector3> points;
    };
    for (const Case& c : {Case{"assets/sample/mission/m01.mis",
                               "Rounds",
                               {{20.5f, 8.5f, 0}, {16.5f, 8.5f, 0}, {18.4f, 5.1f, 0}}},
                          Case{"assets/sample/mission/patrols.mis",
                               "Yard",
                               {{12, 10, 0}, {12, 4, 0}, {3, 3, 0}, {2, 10, 0}, {12, 10, 0}}}}) {
        MissionFile mission; // loaded first, as the team changes the working folder
        ASSERT_TRUE(mission.LoadEngine(c.file));
        const Patrol patrol(mission, c.team);
        for (const BFVector3& point : c.points) {
            EXPECT_LT(patrol.WaitAt(point, 40), 0.5f) << c.file << point;
        }
    }
}

TEST(Walking, ZoneGuardsMoveAround)
{
    MissionFile mission;
    ASSERT_TRUE(mission.LoadEngine("assets/sample/mission/patrols.mis"));
    const Patrol patrol(mission, "Hall");
    const TestTeam& team = patrol.GetTeam();
    team->GetMember(0)->mSimHuman->PlaceAt({20.8f, 11, 0}); // beside a barrel, off the navigation mesh
    team.Live(0.1f);
    const std::array starts = {team->GetMember(0)->mPosition, team->GetMember(1)->mPosition};
    float farthest = 0;
    for (int seconds = 0; seconds < 240 && farthest < 2; ++seconds) {
        team.Live(1);
        for (std::size_t i = 0; i < starts.size(); ++i) {
            farthest = std::max(farthest, GetDistance(*team->GetMember(i), starts[i]));
        }
    }
    EXPECT_GE(farthest, 2);
}

TEST(Walking, TeamArrivesTogetherAndSkipsAnInvalidTarget)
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

    first.SetPace(AgentBody::kRun); // the last steps are walked, then the pace is restored
    first.mBehaviors.PushFront(LocationBehavior::To({2.5f, 9.5f, 0}));
    team.Live(1.5f);
    EXPECT_GT(first.mSimHuman->GetCurrentSpeed(), 3);
    team.Live(4);
    EXPECT_TRUE(first.mBehaviors.IsEmpty());
    EXPECT_EQ(first.mBody.mPace, AgentBody::kRun);
}

TEST(Walking, TeamDoesNotPushAgainstACrateForever)
{
    TestTeam team;
    const HumanAI& guard = team.Add({5, 3, 0});
    const BFVector3 crate = {6.5f, 4.5f, 0};
    team->mBehaviors.PushBack(MakeBehavior<TeamLocationBehavior>(crate));
    team.Live(12);
    EXPECT_LT(GetDistance(guard, crate), 1);
    EXPECT_TRUE(team->mBehaviors.IsEmpty());
}

TEST(Walking, PathsLeadThroughOpeningsAndRoundDangers)
{
    const TestTeam team;
    NMPathFinder finder(BFSimScene::Get()->GetNavMesh());
    BehaviorList way;
    EXPECT_NEAR(finder.FindPath(GetPlace({2.5f, 9.5f, 0}), GetPlace({20, 3, 0}), &way), 21, 0.5f);
    EXPECT_GE(way.GetSize(), 3u);
    EXPECT_NEAR(finder.FindPath(GetPlace({17.5f, 2.5f, 0}), GetPlace({20.5f, 8.5f, 0}), &way), 7, 0.2f);
    EXPECT_NEAR(finder.FindPath(GetPlace({2, 9, 0}), GetPlace({3, 9, 0}), &way), 1, 1e-3f);
    EXPECT_EQ(way.GetSize(), 1u);

    EXPECT_NEAR(finder.FindPath(GetPlace({5.4f, 11.2f, 0}), GetPlace({7.5f, 8.7f, 0}), &way), 3.4f, 0.4f)
        << "long nodes must not cause a detour";

    // These points lie on edges of the mesh: even there, no path leads through a wall or back and forth.
    EXPECT_NEAR(finder.FindPath(GetPlace({8, 9, 0}), GetPlace({18, 3, 0}), &way), 15, 0.5f);
    EXPECT_NEAR(finder.FindPath(GetPlace({18, 3, 0}), GetPlace({8, 9, 0}), &way), 15, 0.5f);

    const std::vector<DangerArea> dangers = {{{18, 6, 0}, 1}}; // fills the whole passage
    finder.mDangers = &dangers;
    EXPECT_GT(finder.FindPath(GetPlace({17.5f, 2.5f, 0}), GetPlace({20.5f, 8.5f, 0}), &way), 16);
}

} // namespace
