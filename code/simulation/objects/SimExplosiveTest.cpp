#include "code/simulation/objects/SimExplosive.h"

#include "code/simulation/objects/SimDoor.h"
#include "code/simulation/objects/TestThings.h"

namespace {

class SimExplosiveTest : public testing::Test {
protected:
    SimExplosive* Place(const char* file, const BFVector3& at, std::int32_t target = -1,
                        float fuse = -1) const
    {
        TestThings::LoadItem<HandHeldItemFile>(file);
        const std::int32_t id = OzeSimulationMgr::PlaceItem(file, at, {}, -1, target, fuse);
        return dynamic_cast<SimExplosive*>(OzeSimulationMgr::Get()->GetSimObjectFromID(id));
    }

    TestThings mThings;
};

TEST_F(SimExplosiveTest, BreachingChargeBlowsItsDoorIn)
{
    auto* const door = TestThings::Find<SimDoor>("yard_d_1<door>");
    ASSERT_TRUE(door);
    BFQuaternion facing;
    const BFVector3 place = door->GetApproachPoint({13, 9, 1}, facing);
    const BFRef<SimExplosive> charge = Place("breaching.itm", place, door->GetObjectID(), 1);
    ASSERT_TRUE(charge);
    EXPECT_EQ(charge->GetTarget(), door->GetObjectID());
    EXPECT_LT(BFVector3::Distance(charge->GetPosition(), place), 0.1f);
    mThings.Live(0.8f);
    EXPECT_FALSE(door->IsDead());
    mThings.Live(0.4f);
    EXPECT_TRUE(door->IsDead());
    EXPECT_FALSE(charge->IsInWorld()) << "must be back in its pool";
}

TEST_F(SimExplosiveTest, LockFuserBlocksItsDoorAndStaysOnIt)
{
    auto* const door = TestThings::Find<SimDoor>("yard_d_1<door>");
    const BFRef<SimExplosive> fuser = Place("lock_fuser.itm", door->GetPosition(), door->GetObjectID());
    ASSERT_TRUE(fuser);
    PostToLocalSlot(kMsgTriggerPlacedObject, fuser->GetObjectID(), -1);
    mThings.Live(0.1f);
    EXPECT_TRUE(door->HasFlag(SimDoor::kBlocked));
    EXPECT_TRUE(fuser->IsInWorld());
    TestThings::Restart();
    EXPECT_FALSE(door->HasFlag(SimDoor::kBlocked));
}

TEST_F(SimExplosiveTest, ClaymoreExplodesWhenShot)
{
    const BFRef<SimExplosive> claymore = Place("claymore.itm", {5, 9, 0});
    ASSERT_TRUE(claymore);
    claymore->ApplyMinorHit({5, 9, 0.1f}, {1, 0, 0}, 1);
    mThings.Live(0.1f);
    EXPECT_FALSE(claymore->TakeDetonation()) << "must have exploded already";
    EXPECT_FALSE(claymore->IsInWorld());
}

TEST_F(SimExplosiveTest, PooledMineLiesOnTheFloorAgain)
{
    for (int use = 0; use < 3; ++use) {
        SCOPED_TRACE(use);
        const BFRef<SimExplosive> mine = Place("proximity_flash_mine.itm", {5, 9, 0});
        ASSERT_TRUE(mine);
        const auto getHeight = [&mine] { // measures the visible model
            return CollectPhysicsNodes(*mine->mNode->AsGroup()).front().group->GetWorld().position.z;
        };
        EXPECT_NEAR(getHeight(), 0.02f, 0.01f);
        PostToLocalSlot(kMsgTriggerExplosive, mine->GetObjectID());
        mThings.Live(0.2f);
        EXPECT_GT(getHeight(), 0.2f);
        EXPECT_NEAR(mine->GetPosition().z, getHeight(), 0.01f) << "must explode where it is seen";
        mThings.Live(0.5f);
        EXPECT_FALSE(mine->IsInWorld());
    }
}

TEST_F(SimExplosiveTest, BombCanBePickedUpAgain)
{
    const BFRef<SimExplosive> bomb = Place("c4.itm", {5, 9, 0});
    ASSERT_TRUE(bomb);
    EXPECT_TRUE(bomb->IsUsable());
    EXPECT_EQ(TestThings::FindHit({5, 9, 1}, {5, 9, -0.1f}), bomb.Get());
    PostToLocalSlot(kMsgPickUpObject, bomb->GetObjectID(), -1);
    mThings.Live(0.1f);
    EXPECT_FALSE(bomb->IsInWorld());
}

} // namespace
