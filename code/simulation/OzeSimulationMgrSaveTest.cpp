#include "code/simulation/human/TestHuman.h"
#include "code/simulation/objects/SimDoor.h"
#include "code/simulation/objects/TestThings.h"

namespace {

TEST(OzeSimulationMgrSave, TheWorldComesBackAsItWas)
{
    TestThings things;
    OzeGameConstants::Create("Test");
    OzeSimulationMgr& simulation = *OzeSimulationMgr::Get();
    const BFSimRoom& yard = *BFSimScene::Get()->FindRoomByName("yard");
    const std::int32_t guard = MakeHuman({6, 9, 0}, 0, BFGameObject::kNoSlot)->GetObjectID();
    VirusBombData gas;
    gas.mEffectRadius = 2;
    gas.mDissipationTime = 30;
    gas.mSpreadTime = 1;
    SimGasClouds::ReleaseGas({3, 3, 0.5f}, yard, gas, guard);
    simulation.AddInvincibility(SimInvincibility::kActorRow, 1, 2);
    simulation.GetSquadLoadout(1).mSlots[0].file = "as9.gun";
    simulation.QueueExplosion(*BFSimScene::Get()->GetRoomByID(yard.GetID()), {6, 9, 1}, {}, 2, 1000);
    std::stringstream stream;
    simulation.WriteBin(stream);

    TestThings::Restart();
    EXPECT_FALSE(simulation.IsSegmentObstructed({1, 3, 0.5f}, {6, 3, 0.5f}));
    EXPECT_FALSE(SimQueries::GetSimHumanFromID(guard));
    simulation.ReadBin(stream);
    EXPECT_TRUE(stream.good());
    EXPECT_EQ(stream.peek(), std::stringstream::traits_type::eof()) << "something was left unread";
    EXPECT_TRUE(simulation.IsSegmentObstructed({1, 3, 0.5f}, {6, 3, 0.5f}));
    EXPECT_TRUE(simulation.IsInvincible(SimInvincibility::kActorRow, 1, 2));
    EXPECT_EQ(simulation.GetSquadLoadout(1).mSlots[0].file, "as9.gun");
    ASSERT_TRUE(SimQueries::GetSimHumanFromID(guard));
    EXPECT_FALSE(SimQueries::GetSimHumanFromID(guard)->IsDead());
    TestThings::Live(0.1f);
    EXPECT_TRUE(SimQueries::GetSimHumanFromID(guard)->IsDead()) << "what was queued is due at once";
}

TEST(OzeSimulationMgrSave, WhoHangsOnALadderStillDoes)
{
    TestThings things;
    OzeGameConstants::Create("Test");
    SimHuman& climber = *MakeHuman({9.6f, 1.25f, 0.1f}, 0, 0);
    const std::int32_t id = climber.GetObjectID();
    climber.mUse.mIsRefreshDue = true;
    climber.UpdateInteractionTarget();
    PostToLocalSlot(kMsgRequestAction, id, true, std::int32_t(-1));
    TestThings::Live(1);
    const float height = climber.GetPosition().z;
    EXPECT_GT(height, 0.5f);
    std::stringstream stream;
    OzeSimulationMgr::Get()->WriteBin(stream);

    TestThings::Restart();
    OzeSimulationMgr::Get()->ReadBin(stream);
    TestThings::Live(0.5f);
    const SimHuman* const human = SimQueries::GetSimHumanFromID(id);
    ASSERT_TRUE(human);
    EXPECT_TRUE(human->mState.mControls.IsClimbing());
    EXPECT_NEAR(human->GetPosition().z, height, 0.01f);
}

} // namespace
