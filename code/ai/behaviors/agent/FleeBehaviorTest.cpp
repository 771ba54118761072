#include "code/ai/behaviors/agent/FleeBehavior.h"

#include "code/ai/TestTeam.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/Alertness.h"

#include <gtest/gtest.h>

namespace {

TEST(FleeBehavior, FrightenedAgentInTheBestCoverGetsUp)
{
    TestTeam team;
    HumanAI& agent = team.Add({5, 9, 0});
    BFSimCoverPoint cover;
    cover.mPosition = agent.mFeetPosition;
    agent.mRoom->AddCoverPoint(cover);
    agent.PostRegionEntered({agent.mRoom, agent.mRoom->GetCoverPoint(0)});
    agent.SetAlertness(Alertness::kGivenUp);
    OzeSimulationMgr::Create(); // for the agent's shout
    EXPECT_TRUE(FleeBehavior({12, 9, 1}).ProcessAgent(agent).done);
    OzeSimulationMgr::Destroy();
    EXPECT_EQ(agent.mControls.mAlertness, Alertness::kWary);
}

} // namespace
