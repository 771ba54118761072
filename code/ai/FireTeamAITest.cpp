#include "code/ai/TestTeam.h"
#include "code/ai/behaviors/agent/ThrowGrenadeBehavior.h"
#include "code/ai/behaviors/team/TeamWatchDirectionBehavior.h"
#include "code/simulation/human/Alertness.h"
#include "common/code/simcore/BFSimScene.h"

#include <gtest/gtest.h>

namespace {

constexpr BFVector3 kYard = {5, 9, 0}, kHall = {18, 9, 0};

TEST(FireTeamAI, CallsToArmsWhoHasNotSeenTheEnemy)
{
    struct Case {
        const char* name;
        bool isNear;
        int alertLevel;
        std::uint32_t alertness;
    };
    constexpr std::uint32_t kAtEase = 1;
    for (const Case& c : {Case{"another team fights beside him", true, FireTeamAI::kCalm, Alertness::kCombat},
                          Case{"or somewhere", false, FireTeamAI::kCalm, kAtEase},
                          Case{"his own team does", false, FireTeamAI::kAlert, Alertness::kCombat}}) {
        SCOPED_TRACE(c.name);
        TestTeam team;
        SimHuman& guard = *team.Add(kYard).mSimHuman;
        guard.mState.mControls.mAlertness = kAtEase;
        const SimHuman& enemy = *MakeHuman(kHall, 0, BFGameObject::kNoSlot);
        team->mAlertLevel = c.alertLevel;
        team->AddThreat({.mHuman = enemy.GetObjectID(),
                         .mPosition = kHall,
                         .mRoom = c.isNear ? BFSimScene::Get()->FindRoomBelow(kHall) : nullptr,
                         .mTime = BFClockMgr::Get()->GetTime() + 1});
        team.Live(0.1f);
        EXPECT_EQ(guard.mState.mControls.mAlertness, c.alertness);
    }
}

TEST(TeamWatchDirectionBehavior, LeavesWhoHoldsAGrenadeAlone)
{
    TestTeam team;
    const HumanAI& mate = team.Add(kYard);
    HumanAI& thrower = team.Add(kYard + BFVector3{1, 0, 0});
    thrower.mBehaviors.PushFront(ThrowGrenadeBehavior::At(kHall, 0));
    TeamWatchDirectionBehavior(kYard, {1, 0, 0}, kYard, 5).ProcessTeam(*team);
    EXPECT_FALSE(mate.mBehaviors.IsEmpty());
    EXPECT_TRUE(thrower.IsCurrentBehaviorType(ThrowGrenadeBehavior::kType));
}

} // namespace
