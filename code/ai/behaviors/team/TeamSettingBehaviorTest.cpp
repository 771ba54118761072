#include "code/ai/behaviors/team/TeamSettingBehavior.h"

#include "code/ai/TestTeam.h"
#include "code/ai/agent/CombatController.h"
#include "code/ai/behaviors/agent/SurrenderBehavior.h"
#include "code/ai/behaviors/team/SecureAreaBehavior.h"
#include "code/simulation/human/Alertness.h"

#include <gtest/gtest.h>

namespace {

TEST(TeamSettingBehavior, SettingsStayInEffect)
{
    TestTeam team;
    HumanAI &first = team.Add({2, 9, 0}), &second = team.Add({2, 10, 0});
    const auto set = [&team](AISetting::Kind setting, int value, bool locks = false) {
        team->mBehaviors.PushBack(MakeBehavior<TeamSettingBehavior>(setting, value, locks));
        team.Live(1);
        EXPECT_TRUE(team->mBehaviors.IsEmpty());
    };
    set(AISetting::kCombatRules, FireTeamAI::kHoldFire);
    EXPECT_EQ(team->mSecondaryMode, FireTeamAI::kHoldFire);

    const auto hold = MakeBehavior<TeamSettingBehavior>(AISetting::kMovementRules, FireTeamAI::kHold);
    team->mEngagementMode = FireTeamAI::kHold; // as an earlier plan does
    team->mBehaviors.PushBack(hold);
    set(AISetting::kPace, AgentBody::kWalk, true); // their current pace
    first.SetPace(AgentBody::kRun);
    EXPECT_EQ(first.mBody.mPace, AgentBody::kWalk);
    first.mWay.mGiveWayTimer = 0.5f;
    team.Live(0.1f);
    set(AISetting::kPace, AgentBody::kRun, true);
    EXPECT_EQ(first.mBody.mPace, AgentBody::kRun) << "must last after giving way";

    second.mAIDisabled = true; // as the agent's own plan does
    set(AISetting::kAIOff, 0);
    EXPECT_FALSE(second.mAIDisabled);

    team->mBehaviors.PushBack(hold); // the last step of a plan
    team.Live(1);
    EXPECT_TRUE(team->mBehaviors.IsCurrentType(SecureAreaBehavior::kType));
}

TEST(TeamSettingBehavior, SurrenderIsPermanent)
{
    for (const AISetting::Kind setting : {AISetting::kDisengage, AISetting::kSurrender}) {
        TestTeam team;
        HumanAI& agent = team.Add({2, 9, 0});
        const BFRef<SimHuman> enemy = MakeHuman({9, 9, 0}, 0, BFGameObject::kNoSlot);
        team.Live(1);
        agent.mCombat->Start(enemy->GetObjectID());
        agent.mBody.mAlertnessLocked = agent.mBody.mWeaponLocked = true;
        agent.mSimHuman->mInventory.mWeaponSlot = 0;
        TeamSettingBehavior(setting).ProcessTeam(*team);
        agent.mBehaviors.ProcessAgent(agent);
        EXPECT_FALSE(agent.mCombat->IsEngaged()) << setting;
        team->mAlertLevel = FireTeamAI::kAlert;
        team->AddThreat({.mHuman = enemy->GetObjectID(),
                         .mPosition = enemy->GetPosition(),
                         .mRoom = enemy->GetRoom(),
                         .mTime = BFClockMgr::Get()->GetTime()});
        team.Live(1);
        EXPECT_TRUE(agent.IsCaptive()) << setting;
        EXPECT_EQ(agent.mSimHuman->mState.mControls.mAlertness, Alertness::kGivenUp) << setting;
        EXPECT_EQ(agent.mSimHuman->mInventory.mWeaponSlot, Inventory::kNoSlot) << setting;
    }
}

TEST(SurrenderBehavior, FollowsTheEscort)
{
    TestTeam team;
    HumanAI &agent = team.Add({2, 9, 0}), &leader = team.Add({10, 9, 0});
    const auto surrender = MakeBehavior<SurrenderBehavior>();
    agent.mBehaviors.PushFront(surrender);
    team.Live(1);
    EXPECT_GT(BFVector3::Distance(agent.mPosition, leader.mPosition), 7);
    surrender->LeadAway(agent, leader);
    team.Live(6);
    EXPECT_LT(BFVector3::Distance(agent.mPosition, leader.mPosition), 5);
    EXPECT_TRUE(agent.IsCurrentBehaviorType(SurrenderBehavior::kType));
}

} // namespace
