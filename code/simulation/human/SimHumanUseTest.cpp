#include "code/simulation/human/TestHuman.h"
#include "code/simulation/items/HandHeldItem.h"
#include "code/simulation/objects/SimDoor.h"
#include "code/simulation/objects/SimExplosive.h"
#include "code/simulation/objects/TestThings.h"

#include <numbers>

namespace {

constexpr float kOpenAngle = std::numbers::pi_v<float> / 2;

// A player in front of the closed door between yard and hall.
class SimHumanUseTest : public testing::Test {
protected:
    void SetUp() override
    {
        ASSERT_TRUE(mDoor);
        mHuman = MakeHuman({12.9f, 9, 0.1f}, 0, 0);
        ASSERT_TRUE(mHuman);
        mThings.Live(0.1f);
    }
    template <class... Values> void Press(std::uint16_t id, const Values&... values) const
    {
        PostToLocalSlot(id, mHuman->GetObjectID(), values...);
    }
    void Tap() const
    {
        Press(kMsgPerformAction, true);
        Press(kMsgPerformAction, false);
    }

    // Places an item and makes the player look at it.
    SimExplosive& PlaceBefore(const char* file, const BFVector3& place, std::int32_t target) const
    {
        TestThings::LoadItem<HandHeldItemFile>(file);
        const std::int32_t id = OzeSimulationMgr::PlaceItem(file, place, {}, -1, target, -1);
        const BFVector3 way = place - mHuman->GetViewPoint();
        mHuman->SetAimPitch(std::atan2(-way.z, std::hypot(way.x, way.y)));
        mThings.Live(0.2f);
        return dynamic_cast<SimExplosive&>(*OzeSimulationMgr::Get()->GetSimObjectFromID(id));
    }

    TestThings mThings;
    SimDoor* mDoor = TestThings::Find<SimDoor>("yard_d_1<door>");
    SimHuman* mHuman = nullptr;
};

TEST_F(SimHumanUseTest, OpensTheDoorAndWalksThrough)
{
    Press(kMsgMoveForward, true);
    mThings.Live(1);
    EXPECT_LT(mHuman->GetPosition().x, 14) << "the door is still closed";
    Press(kMsgMoveForward, false);
    Tap();
    mThings.Live(1.5f);
    EXPECT_NEAR(mDoor->GetOpeningAngle(), kOpenAngle, 0.01f);
    EXPECT_EQ(mHuman->mUse.mObject, -1);
    Press(kMsgMoveForward, true);
    mThings.Live(2);
    EXPECT_EQ(mHuman->GetRoom()->GetName(), "hall");
}

TEST_F(SimHumanUseTest, PassesAGuardBehindTheDoor)
{
    const SimHuman* const guard = MakeHuman({14.7f, 9, 0.1f}, 0, BFGameObject::kNoSlot);
    Tap();
    mThings.Live(1.5f);
    EXPECT_NEAR(mDoor->GetOpeningAngle(), kOpenAngle, 0.01f);
    Press(kMsgMoveForward, true);
    mThings.Live(3);
    EXPECT_EQ(mHuman->GetRoom()->GetName(), "hall");
    EXPECT_GT(mHuman->GetPosition().x, guard->GetPosition().x);
    EXPECT_NEAR(mHuman->GetPosition().z, 0, 0.01f);
    EXPECT_FALSE(guard->IsDead());
}

TEST_F(SimHumanUseTest, StepsBackFromADoorThatIsTooClose)
{
    const SimHuman& human = *mHuman;
    Press(kMsgMoveForward, true);
    mThings.Live(1);
    Press(kMsgMoveForward, false);
    const float before = human.GetPosition().x;
    Tap();
    mThings.Live(1);
    EXPECT_LT(human.GetPosition().x, before - 0.2f);
    EXPECT_TRUE(human.mStride.mPush.IsZero());
}

TEST_F(SimHumanUseTest, StepsBackWhilePlacingAChargeOnADoor)
{
    TestThings::LoadItem<HandHeldItemFile>("breaching.itm");
    mHuman->PlaceAt({13.3f, 9, 0.1f});
    mHuman->SetAimPitch(0.5f); // looks at the lock
    Inventory::SendMessageAdd(mHuman->GetObjectID(), 2, *OzeDataMgr::Get()->GetDataFile("breaching.itm"),
                              HandHeldItem::kClassID, 0);
    Press(kMsgSelectItem, std::uint8_t(2));
    mThings.Live(0.2f);
    Press(kMsgUseItem, true);
    Press(kMsgUseItem, false);
    mThings.Live(2);
    EXPECT_LT(mHuman->GetPosition().x, 12.8f);
    EXPECT_NE(mHuman->mHands.mPlacedCharge, -1);
}

TEST_F(SimHumanUseTest, MovesADoorAsLongAsTheKeyIsHeld)
{
    Press(kMsgSmoothOpenDoor, true);
    mThings.Live(0.25f);
    Press(kMsgSmoothOpenDoor, false);
    const float angle = mDoor->GetOpeningAngle();
    EXPECT_NEAR(angle, 0.5f, 0.1f);
    mThings.Live(0.3f);
    EXPECT_NEAR(mDoor->GetOpeningAngle(), angle, 1e-3f);
    Press(kMsgSmoothCloseDoor, true);
    mThings.Live(0.1f);
    Press(kMsgMoveBackward, true); // walking away lets the door go
    mThings.Live(0.1f);
    EXPECT_EQ(mHuman->mUse.mDoor, -1);
    EXPECT_GT(mDoor->GetOpeningAngle(), 0);
}

TEST_F(SimHumanUseTest, WheelNotchMovesADoorAtAnyFrameRate)
{
    Press(kMsgSmoothOpenDoor, true);
    Press(kMsgSmoothOpenDoor, false);
    mThings.Live(0.5f);
    EXPECT_NEAR(mDoor->GetOpeningAngle(), 0.25f, 0.1f);
}

TEST_F(SimHumanUseTest, AjarDoorStaysInReach)
{
    mHuman->PlaceAt({12.6f, 9, 0.1f});
    for (int i = 0; i < 5; ++i) {
        const float angle = mDoor->GetOpeningAngle();
        Press(kMsgSmoothOpenDoor, true);
        mThings.Live(0.1f);
        Press(kMsgSmoothOpenDoor, false);
        EXPECT_GT(mDoor->GetOpeningAngle(), angle);
        EXPECT_EQ(SimQueries::FindInteractionTarget(*mHuman), mDoor) << mDoor->GetOpeningAngle();
    }
}

TEST_F(SimHumanUseTest, CutsAWeldedDoorUnlessInterrupted)
{
    PostToLocalSlot(kMsgDoorFused, mDoor->GetObjectID());
    Press(kMsgPerformAction, true);
    mThings.Live(3);
    Press(kMsgPerformAction, false);
    mThings.Live(3);
    EXPECT_TRUE(mDoor->HasFlag(SimDoor::kBlocked));
    Press(kMsgPerformAction, true);
    EXPECT_EQ(mHuman->GetUseTime(), OzeGameConstants::kDoorUseTime);
    mThings.Live(5.1f);
    EXPECT_FALSE(mDoor->HasFlag(SimDoor::kBlocked));
    EXPECT_EQ(mDoor->GetOpeningAngle(), 0);
}

TEST_F(SimHumanUseTest, CuttingADoorTogetherLeavesItClosed)
{
    SimHuman* const other = MakeHuman({15.1f, 9, 0.1f}, std::numbers::pi_v<float>, BFGameObject::kNoSlot);
    PostToLocalSlot(kMsgDoorFused, mDoor->GetObjectID());
    other->StartUse(mDoor->GetObjectID());
    mThings.Live(1);
    Press(kMsgPerformAction, true);
    mThings.Live(7);
    EXPECT_FALSE(mDoor->HasFlag(SimDoor::kBlocked));
    EXPECT_EQ(mDoor->GetOpeningAngle(), 0);
    EXPECT_EQ(mHuman->mUse.mObject, -1);
}

TEST_F(SimHumanUseTest, CutsADoorBehindItsLockFuser)
{
    BFQuaternion facing;
    const BFVector3 place = mDoor->GetApproachPoint(mHuman->GetViewPoint(), facing);
    SimExplosive& fuser = PlaceBefore("lock_fuser.itm", place, mDoor->GetObjectID());
    PostToLocalSlot(kMsgTriggerPlacedObject, fuser.GetObjectID(), -1);
    mThings.Live(0.2f);
    ASSERT_TRUE(mDoor->HasFlag(SimDoor::kBlocked));
    EXPECT_EQ(mHuman->mUse.mKind, HumanUse::kDoor);
    Press(kMsgPerformAction, true);
    mThings.Live(5.1f);
    EXPECT_FALSE(mDoor->HasFlag(SimDoor::kBlocked));
}

TEST_F(SimHumanUseTest, DefusingABombTakesTime)
{
    const SimExplosive& bomb = PlaceBefore("c4.itm", {13.5f, 9, 0}, -1);
    mHuman->StartUse(bomb.GetObjectID());
    mThings.Live(OzeGameConstants::kExplosiveUseTime - 0.3f);
    mHuman->StopUse();
    mThings.Live(1);
    EXPECT_TRUE(bomb.IsInWorld()) << "defusing was cancelled";
    mHuman->StartUse(bomb.GetObjectID());
    mThings.Live(OzeGameConstants::kExplosiveUseTime + 0.2f);
    EXPECT_FALSE(bomb.IsInWorld());
}

TEST_F(SimHumanUseTest, ReachesABombOnTheFloorWhileStanding)
{
    for (const float ahead : {0.0f, 0.4f, 0.7f, 2.0f}) { // the last one lies behind the door
        SCOPED_TRACE(ahead);
        const SimExplosive& bomb = PlaceBefore("c4.itm", {12.9f + ahead, 9, 0}, -1);
        EXPECT_EQ(SimQueries::FindInteractionTarget(*mHuman) == &bomb, ahead < 1);
        PostToLocalSlot(kMsgLeaveWorld, bomb.GetObjectID());
        mThings.Live(0.1f);
    }
}

TEST_F(SimHumanUseTest, FindsTheUsableObjectInView)
{
    const HumanUse& use = mHuman->mUse;
    EXPECT_EQ(use.mKind, HumanUse::kDoor);
    EXPECT_EQ(use.mTarget, mDoor->GetObjectID());
    Press(kMsgLookYaw, std::numbers::pi_v<float>);
    mThings.Live(0.1f);
    EXPECT_EQ(use.mKind, HumanUse::kNothing);
    EXPECT_EQ(use.mTarget, -1);
}

TEST_F(SimHumanUseTest, LookingBetweenAHostagesLegsSelectsTheHostage)
{
    SimHuman* const hostage = MakeHuman({11.3f, 9, 0.1f}, 0, BFGameObject::kNoSlot);
    hostage->SetHostageState(HumanRole::kHeldHostage);
    Press(kMsgLookYaw, std::numbers::pi_v<float>);
    mThings.Live(0.5f);
    for (const float height : {1.5f, 0.9f, 0.5f, 0.1f}) {
        SCOPED_TRACE(height);
        mHuman->SetAimPitch(std::atan2(mHuman->GetViewPoint().z - height, 1.6f));
        mThings.Live(0.2f);
        EXPECT_EQ(mHuman->mUse.mTarget, hostage->GetObjectID());
        EXPECT_EQ(SimQueries::FindInteractionTarget(*mHuman), hostage);
    }
}

} // namespace
