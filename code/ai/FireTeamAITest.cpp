#include "code/ai/TestTeam.h"
#include "code/ai/agent/CombatController.h"
#include "code/ai/agent/HumanAIAwareness.h"
#include "code/ai/behaviors/agent/AdvanceBehavior.h"
#include "code/ai/behaviors/agent/FleeBehavior.h"
#include "code/ai/behaviors/agent/HandsUpBehavior.h"
#include "code/ai/behaviors/agent/ThrowGrenadeBehavior.h"
#include "code/ai/behaviors/team/TeamWatchDirectionBehavior.h"
#include "code/main/OzeDataMgr.h"
#include "code/simulation/human/Alertness.h"
#include "code/simulation/items/Firearm.h"
#include "code/simulation/senses/Awareness.h"
#include "common/code/simcore/BFSimScene.h"

#include <gtest/gtest.h>
#include <sstream>

namespace {

constexpr BFVector3 kYard = {5, 9, 0}, kHall = {18, 9, 0};

constexpr std::uint32_t kAtEase = 1;

HumanAI& AddAtEase(TestTeam& team, const BFVector3& position)
{
    HumanAI& member = team.Add(position);
    member.mSimHuman->mState.mControls.mAlertness = kAtEase;
    return member;
}

void AddEnemy(FireTeamAI& team)
{
    const SimHuman& enemy = *MakeHuman(kHall, 0, BFGameObject::kNoSlot);
    team.AddThreat({.mHuman = enemy.GetObjectID(),
                    .mPosition = kHall,
                    .mRoom = BFSimScene::Get()->FindRoomBelow(kHall),
                    .mTime = BFClockMgr::Get()->GetTime() + 1});
}

TEST(FireTeamAI, EveryMemberHasAnAgent)
{
    TestTeam team;
    for (const std::uint32_t member : {0u, 2u, 70u}) { // places may be empty
        const HumanAI* const agent = team->AddMember(member, "Agent", -1);
        ASSERT_TRUE(agent) << member;
        EXPECT_EQ(team->GetMember(member), agent);
    }
    EXPECT_FALSE(team->AddMember(2, "Agent", -1));

    std::stringstream save;
    OzeAIMgr::Get()->WriteBin(save);
    OzeAIMgr::Get()->ReadBin(save);
    EXPECT_EQ(OzeAIMgr::Get()->GetFireTeamAI(0, 0, 0)->GetMembers().size(), 71u);
}

TEST(FireTeamAI, AlertsMembersThatHaveNotSeenTheEnemy)
{
    TestTeam team;
    const SimHuman& guard = *AddAtEase(team, kYard).mSimHuman;
    HumanAI& captive = AddAtEase(team, kYard + BFVector3{1, 0, 0});
    captive.mBehaviors.PushFront(MakeBehavior<HandsUpBehavior>());
    AddEnemy(*team);
    team.Live(0.1f);
    EXPECT_EQ(guard.mState.mControls.mAlertness, kAtEase) << "another team's sighting must not alert them";
    team->mAlertLevel = FireTeamAI::kAlert;
    team.Live(0.1f);
    EXPECT_EQ(guard.mState.mControls.mAlertness, Alertness::kCombat) << "their own team fights";
    EXPECT_EQ(captive.mSimHuman->mState.mControls.mAlertness, Alertness::kGivenUp);
}

TEST(FireTeamAI, IsAlertedWhenAnotherTeamFiresNearby)
{
    TestTeam team;
    const SimHuman& guard = *AddAtEase(team, kYard).mSimHuman;
    AddEnemy(*team);
    SimHuman& human = *MakeHuman(kYard, 0, BFGameObject::kNoSlot);
    HumanAI& shooter =
        *OzeAIMgr::Get()->AddFireTeam(0, 0, 1, "Other")->AddMember(0, "Shooter", human.GetObjectID());
    shooter.AttachSimHuman();
    shooter.mRoom = human.GetRoom();
    BFClassUtils::Get()->RegisterClass<Firearm>();
    OzeDataMgr::Create();
    OzeDataMgr::Get()->Initialize();
    PostToLocalSlot(kMsgAddItem, human.GetObjectID(), std::uint8_t(0), BFString("m36c.gun"),
                    Firearm::kClassID, 0u);
    human.mInventory.mWeaponSlot = 0;
    team.Live(0.1f);
    EXPECT_EQ(guard.mState.mControls.mAlertness, kAtEase);
    human.mInventory.GetSelectedWeapon()->Item::StartUse(human);
    team.Live(0.1f);
    EXPECT_EQ(guard.mState.mControls.mAlertness, Alertness::kCombat);
}

TEST(FireTeamAI, AlertBetweenTwoUpdatesIsNotLost)
{
    TestTeam team;
    HumanAI& guard = AddAtEase(team, kYard);
    HumanAI& actor = AddAtEase(team, kYard + BFVector3{1, 0, 0});
    actor.SetAwarenessEnabled(false); // as a script does for a scene
    for (HumanAI* const member : {&guard, &actor}) {
        member->CallToArms(); // a teammate and the shooter died at the same time
    }
    team.Live(0.1f);
    EXPECT_EQ(guard.mSimHuman->mState.mControls.mAlertness, Alertness::kCombat);
    EXPECT_EQ(actor.mSimHuman->mState.mControls.mAlertness, kAtEase);
}

TEST(FireTeamAI, SurrenderedEnemyIsAThreatOnlyWhileFighting)
{
    TestTeam team;
    HumanAI& member = team.Add(kYard);
    HumanAI& enemy = team.Add(kHall);
    enemy.mMood.mSurrenderState = AgentMood::kGivenUp;
    const Awareness report = {.mObject = enemy.mSimHumanId, .mKind = Awareness::kReported};
    EXPECT_FALSE(team->NoteThreat(member, enemy.mSimHumanId, 1, false));
    EXPECT_FALSE(member.mAwareness->AddContact(report, *enemy.mSimHuman));
    enemy.mCombat->mEngaged = true;
    EXPECT_TRUE(team->NoteThreat(member, enemy.mSimHumanId, 1, false));
    EXPECT_TRUE(member.mAwareness->AddContact(report, *enemy.mSimHuman));
}

TEST(FireTeamAI, OnlyFreeMembersShoutThatTheySeeAnEnemy)
{
    TestTeam team;
    HumanAI& captive = team.Add(kYard);
    HumanAI& surrendered = team.Add(kYard);
    HumanAI& guard = team.Add(kYard);
    captive.mBehaviors.PushFront(MakeBehavior<HandsUpBehavior>());
    surrendered.mMood.mSurrenderState = AgentMood::kGivenUp;
    TestListener cries({kMsgEnemyVoiceCue});
    for (HumanAI* const member : {&captive, &surrendered, &guard}) {
        member->mSimHuman->mRole.mActorState = std::uint32_t(ActorSide::Terrorist);
        member->AttachSimHuman();
        team->NoteThreat(*member, MakeHuman(kHall, 0, BFGameObject::kNoSlot)->GetObjectID(), 1, false);
        EXPECT_EQ(cries.Take().empty(), member != &guard);
    }
}

TEST(FireTeamAI, DefendsItselfDespiteTheOrderToHoldFire)
{
    TestTeam team;
    const HumanAI& enemy = team.Add(kHall);
    HumanAI& mate = team.Add(kYard);
    team->mSecondaryMode = FireTeamAI::kHoldFire;
    mate.ReactToTarget(enemy.mSimHuman);
    EXPECT_FALSE(mate.mCombat->IsEngaged());
    enemy.mCombat->Start(mate.mSimHumanId);
    mate.ReactToTarget(enemy.mSimHuman);
    EXPECT_TRUE(mate.mCombat->IsEngaged());
}

TEST(FireTeamAI, MembersOfAMobFleeUnlessTheyHaveSurrendered)
{
    TestTeam team;
    HumanAI& member = team.Add(kYard);
    member.mSimHuman->mRole.mActorState = std::uint32_t(ActorSide::Mob);
    member.AttachSimHuman();
    team->mUpdateCount = FireTeamAI::kFirstUpdates + 1;
    const std::int32_t enemy = MakeHuman(kHall, 0, BFGameObject::kNoSlot)->GetObjectID();
    for (const int state : {AgentMood::kGivenUp, 0}) {
        member.mMood.mSurrenderState = state;
        for (int i = 0; i < 30; ++i) { // only some attacks frighten them
            team->ReportAttack(member, enemy, true);
        }
        EXPECT_EQ(member.IsCurrentBehaviorType(FleeBehavior::kType), state == 0);
    }
}

TEST(TeamWatchDirectionBehavior, StopsMembersOnTheirWayIntoTheBlast)
{
    TestTeam team;
    HumanAI& comer = team.Add(kHall);
    HumanAI& other = team.Add(kHall);
    comer.mBehaviors.PushFront(MakeBehavior<AdvanceBehavior>(kYard));
    other.mBehaviors.PushFront(MakeBehavior<AdvanceBehavior>(kHall + BFVector3{2, -6, 0}));
    TeamWatchDirectionBehavior(kYard, {-1, 0, 0}, kYard, 5).ProcessTeam(*team);
    EXPECT_FALSE(comer.IsCurrentBehaviorType(AdvanceBehavior::kType));
    EXPECT_TRUE(other.IsCurrentBehaviorType(AdvanceBehavior::kType));
}

TEST(TeamWatchDirectionBehavior, DoesNotInterruptAGrenadeThrow)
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
