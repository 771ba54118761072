#include "code/simulation/human/TestHuman.h"
#include "code/simulation/objects/SimDoor.h"
#include "code/simulation/objects/TestThings.h"

namespace {

TEST(OzeSimulationMgrSave, WorldSurvivesARoundTrip)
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
    EXPECT_EQ(stream.peek(), std::stringstream::traits_type::eof()) << "some data was not read";
    EXPECT_TRUE(simulation.IsSegmentObstructed({1, 3, 0.5f}, {6, 3, 0.5f}));
    EXPECT_TRUE(simulation.IsInvincible(SimInvincibility::kActorRow, 1, 2));
    EXPECT_EQ(simulation.GetSquadLoadout(1).mSlots[0].file, "as9.gun");
    ASSERT_TRUE(SimQueries::GetSimHumanFromID(guard));
    EXPECT_FALSE(SimQueries::GetSimHumanFromID(guard)->IsDead());
    TestThings::Live(0.1f);
    EXPECT_TRUE(SimQueries::GetSimHumanFromID(guard)->IsDead()) << "queued explosions go off at once";
}

TEST(OzeSimulationMgrSave, SecondPlayerControlsATeammateOnlyOnASplitScreen)
{
    constexpr std::uint8_t kSecond = 1, kNobody = BFGameObject::kNoSlot;
    TestThings things;
    OzeGameConstants::Create("Test");
    OzeStateMgr& state = *OzeStateMgr::Get();
    const std::int32_t player = MakeHuman({6, 9, 0}, 0, 0)->GetObjectID();
    const std::int32_t mate = MakeHuman({4, 9, 0}, 0, kNobody)->GetObjectID();
    for (const std::uint8_t slot : {kSecond, kSecond, kNobody, kNobody}) {
        std::stringstream stream;
        OzeSimulationMgr::Get()->WriteBin(stream);
        TestThings::Restart();
        state.GetPlayer(kSecond).mObjectID = -1;
        state.SetFlags(BFGameStateMgr::kSplitScreen, slot == kSecond);
        OzeSimulationMgr::Get()->ReadBin(stream);
        const SimHuman& human = *SimQueries::GetSimHumanFromID(mate);
        EXPECT_EQ(human.GetControllerSlot(), slot);
        EXPECT_EQ(human.IsLocalPlayerControlled(), slot == kSecond);
        EXPECT_EQ(human.IsAIEnabled(), slot == kNobody);
        EXPECT_EQ(state.GetPlayer(kSecond).mObjectID, slot == kSecond ? mate : -1);
        EXPECT_EQ(SimQueries::GetSimHumanFromID(player)->GetControllerSlot(), 0);
    }
}

TEST(OzeSimulationMgrSave, ClimberStaysOnTheLadder)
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
