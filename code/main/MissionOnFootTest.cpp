#include "code/main/OzeRulesMgr.h"
#include "code/main/TestMission.h"
#include "code/simulation/human/TestSoldier.h"

namespace {

constexpr float kEyes = 1.8f; // so high he looks on his way
constexpr float kLongest = 60;

// The sample mission, played by keys and mouse.
class MissionOnFoot {
public:
    enum Objective : std::uint32_t { kFreeClerk = 1, kBringClerk };

    bool Walk(std::initializer_list<BFVector3> way, bool fights = true)
    {
        return std::ranges::all_of(way, [&](const BFVector3& point) {
            return LiveUntil([&] { return mSoldier.GoTo(point, fights) || HasFallen(); }) && !HasFallen();
        });
    }
    bool FreeClerk()
    {
        return LiveUntil([&] {
            mSoldier.GoTo(OzeSimulationMgr::Get()->FindControllerByName("Clerk")->GetTargetPoint());
            return Is(kFreeClerk, OzeRulesMgr::kCompleted);
        });
    }
    template <class Test> bool LiveUntil(const Test& test)
    {
        return mMission.LiveUntil(
            [&] {
                for (win::Event event; win::PeekMessage(event);) {
                }
                return test();
            },
            kLongest);
    }
    void HoldSquad()
    {
        constexpr int kKey4 = 0x05;
        for (const bool isDown : {true, false}) {
            mMission.GetInput().Key(kKey4, isDown);
            mMission.Live(0.1f);
        }
    }
    static bool Is(Objective objective, int state)
    {
        return int(OzeRulesMgr::Get()->GetObjectiveState(objective)) == state;
    }
    static bool HasFallen()
    {
        const SimHuman* const human = TestSoldier::GetHuman();
        return !human || human->IsDead();
    }

private:
    TestMission mMission{"m01.mis", {}, "m01.rsc"};
    TestSoldier mSoldier{mMission.GetInput()};
};

bool Win()
{
    MissionOnFoot mission;
    return mission.Walk({{11, 9.6f, kEyes},
                         {12.9f, 9, kEyes},
                         {15, 9, kEyes},
                         {17.5f, 9, kEyes},
                         {18, 7, kEyes},
                         {18, 4.5f, kEyes},
                         {17, 2.5f, kEyes}}) &&
           mission.FreeClerk() &&
           mission.Walk({{18, 4.5f, kEyes},
                         {18, 7, kEyes},
                         {17.5f, 9, kEyes},
                         {13, 9, kEyes},
                         {12, 7.5f, kEyes},
                         {8, 6.5f, kEyes},
                         {4, 5.5f, kEyes},
                         {2.5f, 2.5f, kEyes}}) &&
           mission.LiveUntil(
               [] { return MissionOnFoot::Is(MissionOnFoot::kBringClerk, OzeRulesMgr::kCompleted); });
}

TEST(MissionOnFoot, IsWonByWhoFightsWithHisSquad)
{
    EXPECT_TRUE(Win() || Win() || Win()); // a stray bullet can end any try
}

TEST(MissionOnFoot, IsLostByWhoWalksInAlone)
{
    MissionOnFoot mission;
    mission.HoldSquad();
    EXPECT_FALSE(
        mission.Walk({{11, 9.6f, kEyes}, {12.9f, 9, kEyes}, {18, 9, kEyes}, {20, 9, kEyes}}, false) &&
        !mission.LiveUntil(MissionOnFoot::HasFallen));
}

} // namespace
