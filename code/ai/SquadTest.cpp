#include "code/ai/FireTeamAI.h"
#include "code/ai/OzeAIMgr.h"
#include "code/ai/SquadOrders.h"
#include "code/ai/agent/HumanAI.h"
#include "code/main/TestMission.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/core/records/TestLog.h"

#include <gmock/gmock.h>

namespace {

int CountMatesIn(const char* room)
{
    int count = 0;
    for (const BFRef<HumanAI>& member : OzeAIMgr::Get()->GetLocalFireTeam()->GetMembers()) {
        count += !member->IsPlayer() && member->mRoom && member->mRoom->GetName() == room;
    }
    return count;
}

TEST(Squad, StacksUpAndClearsTheHallOnTheGoCode)
{
    TestMission mission("m01.mis");
    PostToLocalSlot(kMsgSetRuleSwitch0, true); // nobody is hurt, whatever the chances
    SimHuman& player = *OzeAIMgr::Get()->GetLocalFireTeam()->GetFirstPlayerMember()->mSimHuman;
    player.RequestTeleport({11, 9, 0}, true, 0); // before the door
    mission.Live(0.5f);
    PostToLocalSlot(kMsgOrderClearRoom, std::int32_t(0));
    EXPECT_TRUE(mission.LiveUntil([] { return OzeAIMgr::Get()->mOrderFlag; }, 15));
    EXPECT_EQ(CountMatesIn("hall"), 0);
    PostToLocalSlot(kMsgGoCode, player.GetObjectID(), false);
    EXPECT_TRUE(mission.LiveUntil([] { return CountMatesIn("hall") >= 2; }, 15));
}

TEST(Squad, HostagesWhomItLeadsWaitAndComeAlong)
{
    const TestMission mission("m01.mis");
    const SimHuman* const human =
        dynamic_cast<SimHuman*>(OzeSimulationMgr::Get()->FindControllerByName("Clerk"));
    const HumanAI* const hostage = OzeAIMgr::Get()->GetHumanAIForSimHuman(human);
    ASSERT_TRUE(hostage);
    const auto ask = [hostage] {
        PostToLocalSlot(kMsgRequestHostageHold, std::uint8_t(0));
        return IsHolding(*hostage->mFireTeam);
    };
    const bool waited = IsHolding(*hostage->mFireTeam);
    EXPECT_EQ(ask(), waited) << "nobody leads him";
    OzeAIMgr::Get()->GetLocalFireTeam()->AttachAgent(*hostage);
    const bool waits = IsHolding(*hostage->mFireTeam);
    EXPECT_NE(ask(), waits);
    EXPECT_EQ(ask(), waits);
}

// Mercenaries, a mob, a sniper, a patrol and clerks against a squad that nobody leads.
TEST(Squad, SurvivesTheDrillWithoutAnError)
{
    TestMission mission("drill.mis");
    const TestLog log;
    const auto isOver = [] {
        int fallen = 0;
        OzeAIMgr::Get()->VisitTeams([&fallen](const FireTeamAI& team) {
            for (const BFRef<HumanAI>& member : team.GetMembers()) {
                fallen += !member->IsAlive();
            }
        });
        return fallen >= 2;
    };
    EXPECT_TRUE(mission.LiveUntil(isOver, 30));
    EXPECT_THAT(TestLog::Take(), testing::Not(testing::HasSubstr("[ERROR")));
}

} // namespace
