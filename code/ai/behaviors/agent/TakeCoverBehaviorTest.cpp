#include "code/ai/behaviors/agent/TakeCoverBehavior.h"

#include "code/ai/TestTeam.h"
#include "code/simulation/human/Alertness.h"

#include <gtest/gtest.h>

namespace {

TEST(TakeCoverBehavior, TerrifiedAgentReachesCover)
{
    TestTeam team;
    HumanAI& agent = team.Add({6, 9, 0});
    team.Live(0.1f);
    BFSimCoverPoint cover;
    cover.mPosition = {2, 3.5f, 0};
    agent.mRoom->AddCoverPoint(cover);
    agent.mSimHuman->mState.mControls.mAlertness = Alertness::kGivenUp;
    agent.mBehaviors.PushFront(TakeCoverBehavior::At(agent, {agent.mRoom, agent.mRoom->GetCoverPoint(0)}));
    team.Live(8);
    EXPECT_LT(BFVector3::Distance(agent.mPosition, cover.mPosition), 1);
}

} // namespace
