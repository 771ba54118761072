#include "code/simulation/SimObjectPoolMgr.h"

#include "code/ai/OzeAIMgr.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/WaitBehavior.h"
#include "code/data/ForceEntries.h"
#include "code/data/MissionFile.h"
#include "code/simulation/SpawnPoolSet.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/objects/PooledObjects.h"
#include "code/simulation/objects/TestCharacters.h"

namespace {

void CreateReserve(std::uint8_t size)
{
    SpawnPool entry;
    entry.mName = "Reserve";
    entry.mModelFile = "e_guard_01.cms";
    entry.mGameFile = "guard.cgs";
    entry.mWeaponFile = "guard.wsf";
    entry.mSize = size;
    OzeDataMgr::Get()->GetActiveMission().mSpawnPools.Add(entry);
    SimObjectPoolMgr::Instance()->CreateSpawnPool(entry);
}

FireTeamAI& CreateTeam()
{
    OzeAIMgr& ai = *OzeAIMgr::Create();
    ai.Initialize();
    ai.AddCompany(0, "Company");
    ai.AddPlatoon(0, 0, "Platoon");
    return *ai.AddFireTeam(0, 0, 0, "Team");
}

TEST(SimObjectPoolMgr, KeepsPeopleReadyAndTakesThemBack)
{
    const TestThings things;
    const TestCharacters characters;
    SimObjectPoolMgr& pools = *SimObjectPoolMgr::Instance();
    CreateReserve(2);
    EXPECT_FALSE(pools.FindPoolByName("reserve"));
    SimObjectPool* const pool = pools.FindPoolByName("Reserve");
    ASSERT_TRUE(pool);
    EXPECT_EQ(pool->CountFree(), 2u);

    const std::int32_t first = pool->TakeFree()->human;
    EXPECT_NE(pool->TakeFree()->human, first) << "people must take turns";
    EXPECT_EQ(pool->TakeFree()->human, first);
    EXPECT_EQ(pools.FindAgentByObjectID(first)->mSimHumanId, first);
    const auto* const human = dynamic_cast<SimHuman*>(OzeSimulationMgr::Get()->GetSimObjectFromID(first));
    ASSERT_TRUE(human);
    EXPECT_FALSE(human->IsInWorld());
    EXPECT_TRUE(human->mInventory.GetWeapon(0));

    PostToLocalSlot(kMsgReuseHuman, first, "", BFVector3{2.5f, 6, 0}, 0.0f);
    EXPECT_TRUE(human->IsInWorld());
    PostToLocalSlot(kMsgReturnToPool, first);
    EXPECT_FALSE(human->IsInWorld());
}

TEST(SimObjectPoolMgr, HuntFillsPoolsWithTheChosenEnemies)
{
    const TestThings things;
    const TestCharacters characters;
    CreateReserve(2);
    OzeStateMgr::Get()->mMissionKind = std::uint32_t(SinglePlayerMissionType::TerroristHunt);
    SimObjectPoolMgr& pools = *SimObjectPoolMgr::Instance();
    for (const std::uint32_t enemies : {1u, 2u, 3u}) {
        OzeRulesMgr::Get()->mChoice.mEnemies = enemies;
        pools.Notify(0);
        PooledObjects::CreateSpawnPools(OzeDataMgr::Get()->GetActiveMission().mSpawnPools);
        EXPECT_EQ(pools.FindPoolByName("Reserve")->CountFree(), 2u) << enemies;
    }
}

bool SendOut(std::uint32_t member)
{
    SetupPosition start;
    start.mPos = {2.5f, 6, 0};
    SetupFileActorEntry entry;
    entry.mPositions.Append(start);
    return SimPeople::CreateHumanFromPool(entry, "Reserve", {0, 0, 0, member, 0, BFGameObject::kNoSlot});
}

void Kill(HumanAI& agent)
{
    DamageInfo shot;
    shot.mKind = kFatalDamage;
    agent.mSimHuman->ApplyDamage(shot);
}

TEST(SimObjectPoolMgr, SpawnedPeopleAreArmed)
{
    const TestThings things;
    const TestCharacters characters;
    CreateReserve(1);
    CreateTeam();
    EXPECT_TRUE(SendOut(0));
    const HumanAI* const agent = OzeAIMgr::Get()->GetHumanAI(0, 0, 0, 0);
    ASSERT_TRUE(agent && agent->mSimHuman);
    EXPECT_TRUE(agent->mSimHuman->IsInWorld());
    EXPECT_TRUE(agent->mSimHuman->mInventory.GetSelectedWeapon());
    OzeAIMgr::Destroy();
}

// The pool must not reuse a person who is still in play.
TEST(SimObjectPoolMgr, PeopleInPlayKeepTheirAgentAfterALoad)
{
    const TestThings things;
    SimObjectPoolMgr& pools = *SimObjectPoolMgr::Instance();
    CreateReserve(1);
    const std::int32_t human = pools.FindPoolByName("Reserve")->TakeFree()->human;
    FireTeamAI& team = CreateTeam();
    OzeAIMgr& ai = *OzeAIMgr::Get();
    team.SetMember(0, *pools.FindAgentByObjectID(human));
    team.GetMember(0)->mBehaviors.PushFront(MakeBehavior<WaitBehavior>(7.0f));

    std::stringstream stream;
    pools.WriteBin(stream);
    ai.WriteBin(stream);
    pools.ReadBin(stream);
    ai.ReadBin(stream);
    EXPECT_TRUE(stream.good());
    EXPECT_EQ(stream.peek(), std::stringstream::traits_type::eof()) << "some data was not read";
    const HumanAI* const agent = ai.GetHumanAI(0, 0, 0, 0);
    ASSERT_TRUE(agent);
    EXPECT_EQ(agent, pools.FindAgentByObjectID(human));
    EXPECT_TRUE(agent->IsCurrentBehaviorType(WaitBehavior::kType));
    EXPECT_EQ(pools.FindPoolByName("Reserve")->CountFree(), 0u);
    OzeAIMgr::Destroy();
}

TEST(SimObjectPoolMgr, ReplacementsTakeThePlacesOfTheDead)
{
    const TestThings things;
    const TestCharacters characters;
    CreateReserve(2);
    const FireTeamAI& team = CreateTeam();
    const SimObjectPool& pool = *SimObjectPoolMgr::Instance()->FindPoolByName("Reserve");
    ASSERT_TRUE(SendOut(0));
    const BFRef<HumanAI> fallen = team.GetMember(0);
    fallen->mBehaviors.PushFront(MakeBehavior<WaitBehavior>(7.0f));
    fallen->mMood.mSurrenderState = AgentMood::kGivenUp;
    Kill(*fallen);
    ASSERT_TRUE(SendOut(0));
    const BFRef<HumanAI> next = team.GetMember(0);
    EXPECT_NE(next, fallen);
    EXPECT_EQ(pool.CountFree(), 0u) << "the body is still in the world";

    PostToLocalSlot(kMsgLeaveWorld, fallen->mSimHumanId);
    EXPECT_EQ(team.GetMember(0), next.Get());
    EXPECT_EQ(next->mFireTeam, &team);
    EXPECT_EQ(pool.CountFree(), 1u);
    ASSERT_TRUE(SendOut(1));
    EXPECT_EQ(team.GetMember(1), fallen.Get());
    EXPECT_TRUE(fallen->mBehaviors.IsEmpty());
    EXPECT_TRUE(fallen->CanAct());
    OzeAIMgr::Destroy();
}

TEST(SimObjectPoolMgr, DeadPersonCanRespawnAfterALoad)
{
    const TestThings things;
    const TestCharacters characters;
    CreateReserve(1);
    const FireTeamAI* team = &CreateTeam();
    ASSERT_TRUE(SendOut(0));
    Kill(*team->GetMember(0));
    std::stringstream stream;
    OzeSimulationMgr::Get()->WriteBin(stream);
    OzeAIMgr::Get()->WriteBin(stream);

    TestThings::Restart();
    OzeStateMgr::Get()->mIsLoading = true;
    OzeSimulationMgr::Get()->ReadBin(stream);
    OzeAIMgr::Get()->ReadBin(stream);
    OzeStateMgr::Get()->mIsLoading = false;
    TestThings::Live(0.1f);
    EXPECT_TRUE(OzeAIMgr::Get()->GetFireTeamAI(0, 0, 0)->GetMembers().empty());
    EXPECT_EQ(SimObjectPoolMgr::Instance()->FindPoolByName("Reserve")->CountFree(), 1u);
    EXPECT_TRUE(SendOut(0));
    OzeAIMgr::Destroy();
}

} // namespace
