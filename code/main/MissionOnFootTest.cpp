#include "code/main/TestCampaigner.h"
#include "code/main/TestMission.h"
#include "code/script/OzeScriptMgr.h"

namespace {

// How the sample mission ends for somebody who does this in each frame.
std::int32_t Play(void (TestCampaigner::*frame)())
{
    constexpr float kLongest = 150;
    TestMission mission("m01.mis", {}, "m01.rsc");
    TestCampaigner player(mission.GetInput());
    mission.LiveUntil(
        [&] {
            for (win::Event event; win::PeekMessage(event);) {
            }
            (player.*frame)();
            return OzeScriptMgr::Get()->GetMissionOutcome() != OzeScriptMgr::kUndecided;
        },
        kLongest);
    return OzeScriptMgr::Get()->GetMissionOutcome();
}

TEST(MissionOnFoot, IsWonByWhoFightsWithHisSquad)
{
    const auto wins = [] { return Play(&TestCampaigner::Win) == OzeScriptMgr::kComplete; };
    EXPECT_TRUE(wins() || wins() || wins()); // a stray bullet can end any try
}

TEST(MissionOnFoot, IsLostByWhoWalksInAlone)
{
    EXPECT_EQ(Play(&TestCampaigner::Lose), OzeScriptMgr::kFailed);
}

} // namespace
