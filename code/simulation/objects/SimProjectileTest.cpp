#include "code/simulation/objects/SimProjectile.h"

#include "code/data/HandHeldItemFile.h"
#include "code/simulation/objects/SimGlass.h"
#include "code/simulation/objects/SimProjectileStateUpdate.h"
#include "code/simulation/objects/TestThings.h"

namespace {

class SimProjectileTest : public testing::Test {
protected:
    SimProjectileTest() { TestThings::LoadItem<ProjectileFile>("frag.prj"); }
    SimProjectile* Throw(const char* file, const BFVector3& from, const BFVector3& velocity) const
    {
        const std::int32_t id = OzeSimulationMgr::LaunchProjectile(
            file, from, velocity, -1, *BFSimScene::Get()->FindRoomByName("yard"));
        return dynamic_cast<SimProjectile*>(OzeSimulationMgr::Get()->GetSimObjectFromID(id));
    }

    TestThings mThings;
};

TEST_F(SimProjectileTest, DetonatesAfterItsDelay)
{
    const BFRef<SimProjectile> grenade = Throw("frag.prj", {5, 9, 2}, {4, 0, 0});
    ASSERT_TRUE(grenade);
    mThings.Live(2);
    EXPECT_NEAR(grenade->GetPosition().z, 0.05f, 0.05f) << "must lie on the ground";
    EXPECT_GT(grenade->GetPosition().x, 6);
    mThings.Live(1.8f);
    EXPECT_TRUE(grenade->IsInWorld());
    mThings.Live(0.4f);
    EXPECT_FALSE(grenade->IsInWorld());
}

TEST_F(SimProjectileTest, OnlyFastGrenadesBreakThroughAPane)
{
    auto* const pane = TestThings::Add<SimGlass>("yard_lid<glass>", "glassdata=0\n", {5, 9, 1});
    const BFRef<SimProjectile> slow = Throw("frag.prj", {5, 9, 1.3f}, {0, 0, -1});
    mThings.Live(0.5f);
    EXPECT_FALSE(pane->IsDead());
    EXPECT_GT(slow->GetPosition().z, 0.9f) << "must lie on the pane";
    const BFRef<SimProjectile> fast = Throw("frag.prj", {4.9f, 9, 3}, {0, 0, -18});
    mThings.Live(0.3f);
    EXPECT_TRUE(pane->IsDead());
    EXPECT_LT(fast->GetPosition().z, 0.5f);
    const BFRef<SimProjectile> next = Throw("frag.prj", {5.1f, 9, 3}, {0, 0, -12});
    mThings.Live(0.5f);
    EXPECT_LT(next->GetPosition().z, 0.5f) << "must fly through the hole";
}

TEST_F(SimProjectileTest, FlashbangsAndFlashMinesBreakNothing)
{
    TestThings::LoadItem<ProjectileFile>("flashbang.prj");
    TestThings::LoadItem<HandHeldItemFile>("proximity_flash_mine.itm");
    const auto* const pane = TestThings::Add<SimGlass>("yard_lid<glass>", "glassdata=0\n", {5, 9, 1});
    for (int i = 0; i < 4; ++i) { // the damage of blasts varies over time
        Throw("flashbang.prj", {6.5f, 9, 0.5f}, {});
        const std::int32_t mine =
            OzeSimulationMgr::PlaceItem("proximity_flash_mine.itm", {3.5f, 9, 0}, {}, -1, -1, -1);
        PostToLocalSlot(kMsgTriggerExplosive, mine);
        mThings.Live(0.4f);
    }
    mThings.Live(2);
    EXPECT_FALSE(pane->IsDead());
}

TEST_F(SimProjectileTest, StopsSoonAfterHittingTheGround)
{
    const BFRef<SimProjectile> grenade = Throw("frag.prj", {2, 10, 1.7f}, {10, 0, 0});
    mThings.Live(3.5f);
    EXPECT_NEAR(grenade->GetPosition().x, 11, 1.5f) << "must not slide on to the wall";
}

TEST_F(SimProjectileTest, CanBeThrownAgainInTheFrameOfItsExplosion) // other machines may hear of both at once
{
    const BFRef<SimProjectile> grenade = Throw("frag.prj", {5, 9, 1}, {});
    PostToLocalSlot(kMsgReturnToPool, grenade->GetObjectID());
    PostToLocalSlot(kMsgLaunchProjectile, grenade->GetObjectID(), BFVector3{5, 9, 1}, BFVector3(), 0.0f, -1,
                    grenade->GetRoom()->GetID());
    mThings.Live(0.1f);
    EXPECT_TRUE(grenade->IsInWorld());
}

TEST_F(SimProjectileTest, OtherMachinesFollowItsState)
{
    SimProjectileState state;
    state.mPosition = {1, 2, 3};
    state.mVelocity = {4, 5, 6};
    state.mRoom = 300;
    std::stringstream stream;
    state.WriteBin(stream);
    EXPECT_EQ(stream.str().size(), 55) << "only updates pack their numbers";
    SimProjectileState read;
    read.ReadBin(stream);
    EXPECT_EQ(read.mRoom, 300);
    EXPECT_EQ(read.mPosition, state.mPosition);
    const BFRef<BFObjectStateUpdate> update = state.CreateUpdate();
    EXPECT_TRUE(update->Capture(state));
    update->ApplyTo(read);
    EXPECT_EQ(read.mRoom, 300 % 256) << "updates have only a byte for the room";

    const BFRef<SimProjectile> grenade = Throw("frag.prj", {5, 9, 2}, {});
    const auto apply = [&](const BFVector3& position) {
        mThings.Live(0.1f);
        state.mPosition = position;
        state.mRoom = 0;
        update->Capture(state);
        PostToLocalSlot(kMsgProjectileStateUpdate, grenade->GetObjectID(), BFRef<BFStreamable>(update.Get()));
    };
    const BFVector3 place = grenade->GetPosition();
    apply(place + BFVector3(2, 0, 0));
    EXPECT_NEAR(grenade->GetPosition().x, place.x + 2, 1e-3f);
}

} // namespace
