#include "code/simulation/objects/SimDoor.h"

#include "code/data/ItemData.h"
#include "code/simulation/UsePhase.h"
#include "code/simulation/human/TestHuman.h"
#include "code/simulation/objects/TestThings.h"
#include "code/simulation/senses/SoundPortal.h"
#include "common/code/scene/map/BFPortal.h"

namespace {

constexpr float kRight = kBFPi / 2;
constexpr const char* kName = "yard_d_1<door>";

bool CanSeeThrough() // from the yard into the hall
{
    return !TestThings::FindHit({13, 9, 1}, {15, 9, 1});
}

class SimDoorTest : public testing::Test {
protected:
    void SetUp() override { ASSERT_TRUE(mDoor); }
    void Use(bool opens) const
    {
        PostToLocalSlot(kMsgOperateDoor, mDoor->GetObjectID(), -1, std::uint8_t(opens));
    }
    void BlowIn() const
    {
        ExplosionData charge;
        charge.mVisualType = ExplosionVisual::BreachingCharge;
        charge.mMaxRange = 2;
        charge.mBlastForce = 5;
        mDoor->ApplyBlastDamage(nullptr, nullptr, {13.9f, 9, 1}, nullptr, {}, charge, true);
    }
    bool IsPortalOpen() const
    {
        return BFSimScene::Get()->FindRoomByName("yard")->mPortals[0]->mPortal.mIsOpen;
    }

    TestThings mThings;
    SimDoor* mDoor = TestThings::Find<SimDoor>(kName);
};

TEST_F(SimDoorTest, OpensAndCloses)
{
    EXPECT_TRUE(mDoor->IsUsable());
    EXPECT_FALSE(IsPortalOpen());
    EXPECT_FALSE(CanSeeThrough());
    Use(true);
    EXPECT_TRUE(IsPortalOpen()) << "must be open at once";
    mThings.Live(0.45f);
    EXPECT_NEAR(mDoor->GetOpeningAngle(), kRight / 2, 0.05f);
    EXPECT_FALSE(mDoor->IsUsable());
    mThings.Live(0.6f);
    EXPECT_NEAR(mDoor->GetOpeningAngle(), kRight, 1e-3f);
    EXPECT_FALSE(mDoor->IsBelowMaxOpenAngle());
    EXPECT_TRUE(mDoor->IsUsable());
    EXPECT_TRUE(CanSeeThrough());
    Use(false);
    mThings.Live(1);
    EXPECT_NEAR(mDoor->GetOpeningAngle(), 0, 1e-3f);
    EXPECT_FALSE(IsPortalOpen());
    EXPECT_FALSE(CanSeeThrough());
}

TEST_F(SimDoorTest, CanOnlyBeUsedByTheLiving)
{
    OzeGameConstants::Create("Test");
    SimHuman* const human = MakeHuman({12.5f, 9, 0}, 0, BFGameObject::kNoSlot);
    const float alive = std::exchange(human->mState.mLife.mTimeOfDeath, 0.0f);
    PostToLocalSlot(kMsgUseObject, human->GetObjectID(), mDoor->GetObjectID(), std::uint8_t(kUseCompleted));
    EXPECT_FALSE(IsPortalOpen());
    human->mState.mLife.mTimeOfDeath = alive;
    PostToLocalSlot(kMsgUseObject, human->GetObjectID(), mDoor->GetObjectID(), std::uint8_t(kUseCompleted));
    EXPECT_TRUE(IsPortalOpen());
}

TEST_F(SimDoorTest, ReversesFromItsCurrentPosition)
{
    Use(true);
    mThings.Live(0.3f);
    const float angle = mDoor->GetOpeningAngle();
    Use(true);
    Use(false);
    mThings.Live(0.016f);
    EXPECT_NEAR(mDoor->GetOpeningAngle(), angle, 0.05f);
    mThings.Live(0.4f);
    EXPECT_NEAR(mDoor->GetOpeningAngle(), 0, 1e-3f);
}

TEST_F(SimDoorTest, StaysAjarWhereItIsLeft)
{
    const auto set = [&](SimDoor::AngleMode mode, float angle) {
        PostToLocalSlot(kMsgSetDoorAngle, mDoor->GetObjectID(), std::uint8_t(mode), angle);
    };
    set(SimDoor::AngleMode::Opening, 0);
    mThings.Live(0.25f);
    const float angle = mDoor->GetOpeningAngle();
    EXPECT_NEAR(angle, 0.5f, 0.05f);
    set(SimDoor::AngleMode::Resting, angle);
    mThings.Live(0.2f);
    EXPECT_NEAR(mDoor->GetOpeningAngle(), angle, 1e-3f);
    EXPECT_TRUE(mDoor->IsUsable());
    Use(true);
    mThings.Live(0.05f);
    EXPECT_NEAR(mDoor->GetOpeningAngle(), angle + 0.08f, 0.04f);
    set(SimDoor::AngleMode::Resting, 0);
    EXPECT_FALSE(IsPortalOpen());

    OzeGameConstants::Create("Test");
    SimHuman* const player = MakeHuman({12.5f, 9, 0}, 0, BFGameObject::kNoSlot);
    PostToLocalSlot(kMsgSmoothOperateDoor, player->GetObjectID(), mDoor->GetObjectID(),
                    std::uint8_t(SimDoor::AngleMode::Opening));
    mThings.Live(0.25f);
    player->mState.mLife.mTimeOfDeath = 0; // leaves the match without letting go
    mThings.Live(1);
    EXPECT_NEAR(mDoor->GetOpeningAngle(), angle, 0.1f);
}

TEST_F(SimDoorTest, ScriptsCanStopItHalfwayAndMoveItOn)
{
    const auto tell = [this](std::uint16_t id) { PostToLocalSlot(id, mDoor->GetObjectID()); };
    mThings.Live(3);
    tell(kMsgStartObjectAnimating);
    mThings.Live(0.4f);
    tell(kMsgStopObjectAnimating);
    const float angle = mDoor->GetOpeningAngle();
    EXPECT_TRUE(IsPortalOpen());
    tell(kMsgStartObjectAnimating);
    mThings.Live(0.05f);
    EXPECT_NEAR(mDoor->GetOpeningAngle(), angle + 0.08f, 0.04f);
    mThings.Live(1);
    tell(kMsgStartObjectAnimating);
    mThings.Live(0.05f);
    EXPECT_NEAR(mDoor->GetOpeningAngle(), kRight, 1e-3f) << "must stay open";
    Use(false);
    mThings.Live(1);
    EXPECT_NEAR(mDoor->GetOpeningAngle(), 0, 1e-3f);
    tell(kMsgStartObjectAnimating);
    mThings.Live(0.05f);
    EXPECT_NEAR(mDoor->GetOpeningAngle(), 0.08f, 0.04f) << "must not leap open";
}

TEST_F(SimDoorTest, StaysShutWhileLockedAndAfterARestart)
{
    PostToLocalSlot(kMsgLockDoor, mDoor->GetObjectID());
    Use(true);
    mThings.Live(0.2f);
    EXPECT_EQ(mDoor->GetOpeningAngle(), 0);
    PostToLocalSlot(kMsgUnlockDoor, mDoor->GetObjectID());
    Use(true);
    mThings.Live(1);
    EXPECT_TRUE(CanSeeThrough());
    mThings.Restart();
    EXPECT_NEAR(mDoor->GetOpeningAngle(), 0, 1e-3f);
    EXPECT_FALSE(IsPortalOpen());
    EXPECT_FALSE(CanSeeThrough());
}

TEST_F(SimDoorTest, DoorwayIsOpenWhileAScriptHidesTheDoor)
{
    mDoor->SetFlag(SimDynamic::kStartsDisabled, true);
    mThings.Restart();
    EXPECT_TRUE(IsPortalOpen());
    PostToLocalSlot(kMsgEnterWorld, mDoor->GetObjectID());
    EXPECT_FALSE(IsPortalOpen());
    PostToLocalSlot(kMsgLeaveWorld, mDoor->GetObjectID());
    EXPECT_TRUE(IsPortalOpen());
}

TEST_F(SimDoorTest, OneOpenLeafOfADoubleDoorLetsSoundThrough)
{
    BFSimPortal& doorway = *BFSimScene::Get()->FindRoomByName("yard")->mPortals[0];
    auto* const second = TestThings::Add<SimDoor>("yard_d_2<door>", "", {14, 9, 0});
    second->FillOpening(doorway);
    EXPECT_EQ(GetPortalOpenness(&doorway), Openness::ShutDoor);
    second->SetFlag(SimDoor::kOpen, true);
    EXPECT_EQ(GetPortalOpenness(&doorway), Openness::OpenDoor);
}

TEST_F(SimDoorTest, SwingsFreelyWhenItsHingeBreaks)
{
    mDoor->ApplyMinorHit({14, 9, 1}, {1, 0, 0}, 1);
    EXPECT_TRUE(mDoor->HasFlag(SimDynamic::kHangsFree));
    EXPECT_TRUE(IsPortalOpen());
    mThings.Live(1);
    const float angle = mDoor->GetOpeningAngle();
    EXPECT_GT(angle, 0.1f);
    EXPECT_NEAR(BFVector3::Distance(mDoor->GetPosition(), {14, 8.4f, 0}), 0, 0.05f) << "still on its hinge";

    std::stringstream saved;
    mDoor->WriteBin(saved);
    mThings.Restart();
    EXPECT_NEAR(mDoor->GetOpeningAngle(), 0, 1e-3f);
    mDoor->ReadBin(saved);
    EXPECT_NEAR(mDoor->GetOpeningAngle(), angle, 0.01f);
    EXPECT_TRUE(mDoor->HasFlag(SimDynamic::kHangsFree));
}

TEST_F(SimDoorTest, CanBeBlownIn)
{
    BlowIn();
    EXPECT_TRUE(mDoor->IsDead());
    EXPECT_TRUE(CanSeeThrough());
    EXPECT_TRUE(IsPortalOpen());
    ASSERT_EQ(OzeSimulationMgr::Get()->CountDebris(), 1u) << "only the leaf must remain";
    mThings.Live(3);
    mThings.Restart();
    EXPECT_FALSE(mDoor->IsDead());
    EXPECT_FALSE(CanSeeThrough());
    EXPECT_EQ(OzeSimulationMgr::Get()->CountDebris(), 0u);
}

TEST_F(SimDoorTest, OpenLeafIsBlownOffInItsCurrentRoom)
{
    Use(true);
    mThings.Live(1);
    BlowIn();
    ASSERT_EQ(OzeSimulationMgr::Get()->CountDebris(), 1u);
    EXPECT_EQ(OzeSimulationMgr::Get()->GetDebris()[0].GetActor()->GetRoomName(), "hall");
}

} // namespace
