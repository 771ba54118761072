#include "code/simulation/human/HumanConstants.h"
#include "code/simulation/human/TestHuman.h"
#include "code/simulation/objects/TestRope.h"

#include <functional>
#include <numbers>
#include <sstream>

namespace {

constexpr float kLookout = 2.4f; // height of its floor

class SimHumanClimbingTest : public testing::Test {
protected:
    void Mount() const
    {
        mHuman->mUse.mIsRefreshDue = true;
        mHuman->UpdateInteractionTarget();
        ASSERT_EQ(mHuman->mUse.mKind, HumanUse::kLadder);
        mHuman.Press(kMsgRequestAction, true, std::int32_t(-1));
        ASSERT_TRUE(mHuman->mState.mControls.IsClimbing());
    }
    float GetHeight() const { return mHuman->GetPosition().z; }

    TestHuman mHuman{{9.6f, 1.25f, 0.1f}, 0};
};

TEST_F(SimHumanClimbingTest, ClimbsToTheLookoutAndBack)
{
    Mount();
    mHuman.Live(1);
    EXPECT_NEAR(GetHeight(), 0.96f, 0.05f) << "must hang on to the ladder";
    mHuman.Press(kMsgMoveForward, true);
    mHuman.Live(3);
    mHuman.Press(kMsgMoveForward, false);
    mHuman.Live(0.1f);
    EXPECT_FALSE(mHuman->mState.mControls.IsClimbing());
    EXPECT_NEAR(GetHeight(), kLookout, 0.01f);
    EXPECT_GT(mHuman->GetPosition().x, 10.5f + kHumanRadius);

    mHuman->PlaceAt({11.9f, 1.25f, 2.5f}); // the top of the ladder is in view
    mHuman->SetAimYaw(std::numbers::pi_v<float>);
    mHuman->SetAimPitch(0.93f);
    mHuman.Live(0.5f);
    Mount();
    mHuman.Live(1.5f);
    EXPECT_LT(GetHeight(), 1.5f);
    EXPECT_NEAR(mHuman->GetViewDirection().x, 1, 0.1f) << "must climb down facing the ladder";
    mHuman.Press(kMsgMoveBackward, true);
    mHuman.Live(2);
    EXPECT_FALSE(mHuman->mState.mControls.IsClimbing());
    EXPECT_NEAR(GetHeight(), 0, 0.01f);
}

TEST_F(SimHumanClimbingTest, SlidesDownWhenTheKeyIsPressedAgain)
{
    Mount();
    mHuman.Live(1);
    mHuman.Press(kMsgRequestAction, true, std::int32_t(-1));
    EXPECT_EQ(mHuman->mState.mControls.mMotionRequest, std::uint32_t(kSlideDown));
    mHuman.Live(0.8f);
    EXPECT_FALSE(mHuman->mState.mControls.IsClimbing());
    EXPECT_NEAR(GetHeight(), 0, 0.01f);
}

TEST_F(SimHumanClimbingTest, IsBlockedByAPersonAbove)
{
    Mount();
    mHuman.Live(1);
    mHuman->mBody.mTouchedPeople = {MakeHuman({12, 1.25f, 2.5f}, 0, BFGameObject::kNoSlot)->GetObjectID()};
    mHuman->HeedOtherClimbers();
    EXPECT_EQ(mHuman->mState.mControls.mMotionRequest, std::uint32_t(kOnlyDown));
    mHuman.Press(kMsgMoveForward, true);
    mHuman->RequestClimbDirection();
    EXPECT_EQ(mHuman->mState.mControls.mMotionRequest, std::uint32_t(kOnlyDown));
    mHuman.Live(2); // the way is free again
    EXPECT_NEAR(GetHeight(), kLookout, 0.01f);
}

class SimHumanRopeTest : public testing::Test {
protected:
    void SetUp() override
    {
        ASSERT_TRUE(mRope);
        TestThings::Live(1); // until the rope hangs straight
    }
    static void SendDown(const SimHuman& human)
    {
        PostToLocalSlot(kMsgSetPosition, human.GetObjectID(), kTop - BFVector3{0, 0, 2},
                        human.GetRoom()->GetID(), true);
        PostToLocalSlot(kMsgSetRopeState, human.GetObjectID(), true);
    }

    static constexpr BFVector3 kTop = {7, 7.4f, 8.2f};
    const TestThings mThings;
    SimSoftBody* const mRope = AddRope(kTop);
    SimHuman& mFirst = *MakeHuman({7, 7.4f, 0.1f}, 0, 0);
    SimHuman& mSecond = *MakeHuman({3, 3, 0.1f}, 0, BFGameObject::kNoSlot);
};

TEST_F(SimHumanRopeTest, PeopleSlideToTheFloorOneAfterTheOther)
{
    EXPECT_EQ(SimSoftBody::FindRope(kTop), mRope);
    EXPECT_NEAR(mRope->GetBoundsCentre().x, kTop.x, 0.2f) << "its box must only hold the rope";
    for (const SimHuman* const human : {&mFirst, &mSecond}) {
        SendDown(*human);
        TestThings::Live(0.2f);
        EXPECT_TRUE(human->mState.mControls.IsClimbing());
        EXPECT_GT(human->GetPosition().z, 4);
    }
    for (int shots = 0; shots < 20; ++shots) { // hits must not hold people up
        const BFVector3 middle = mRope->GetCloth().GetPoints()[12];
        SimSoftBody::TugAlong({middle - BFVector3{1, 0, 0}, middle + BFVector3{1, 0, 0}});
        TestThings::Live(0.1f);
    }
    for (const SimHuman* const human : {&mFirst, &mSecond}) {
        EXPECT_FALSE(human->mState.mControls.IsClimbing());
        EXPECT_NEAR(human->GetPosition().z, 0, 0.01f);
    }
}

TEST_F(SimHumanRopeTest, PeopleDropToTheFloorWithoutTheRope)
{
    const std::function<void()> kLosses[] = {
        [this] { mRope->Furl(true); },
        [this] { mRope->LeaveWorld(); },
        [this] {
            for (SimHuman* const human : {&mFirst, &mSecond}) {
                std::stringstream saved;
                human->WriteBin(saved);
                human->Reset();
                human->ReadBin(saved);
            }
        },
    };
    for (std::size_t i = 0; i < std::size(kLosses); ++i) {
        SCOPED_TRACE(i);
        SendDown(mFirst);
        TestThings::Live(0.1f);
        SendDown(mSecond); // near enough to touch the first one
        TestThings::Live(0.3f);
        kLosses[i]();
        TestThings::Live(0.1f);
        EXPECT_GT(mFirst.GetPosition().z, 2) << "must not be moved to the floor at once";
        TestThings::Live(2);
        for (const SimHuman* const human : {&mFirst, &mSecond}) {
            EXPECT_FALSE(human->mState.mControls.IsClimbing());
            EXPECT_NEAR(human->GetPosition().z, 0, 0.01f);
        }
        mRope->EnterWorld();
        mRope->Furl(false);
        TestThings::Live(3);
    }
}

TEST_F(SimHumanRopeTest, ReplicaSlidesWithItsOwner)
{
    constexpr std::uint8_t kOtherMachine = 5;
    mSecond.SetOwnerSlot(kOtherMachine);
    mSecond.SetControlState(BFGameObject::kReplica);
    const HumanControls& copy = mSecond.mState.mControls;
    std::vector<BFRef<BFObjectStateUpdate>> updates;
    const auto live = [&](float seconds, bool isConnected) {
        for (float time = 0; time < seconds; time += 0.016f) {
            if (mFirst.HasStateChanges()) {
                updates.push_back(mFirst.MakeStateUpdate());
                updates.back()->SetObjectID(mSecond.GetObjectID());
            }
            if (isConnected) {
                for (const BFRef<BFObjectStateUpdate>& update : std::exchange(updates, {})) {
                    PostToLocalSlot(kMsgHumanStateUpdate, mSecond.GetObjectID(), update);
                }
            }
            mSecond.ProcessStateUpdates();
            TestThings::Live(0.016f);
        }
    };
    SendDown(mFirst);
    SendDown(mSecond);
    live(0.8f, true);
    const BFVector3 place = mRope->FindSlide(mFirst)->mPoint;
    // The host repeats to the owner what a second order to slide has changed.
    PostToLocalSlot(kMsgActionEvent, mFirst.GetObjectID(), std::int32_t(kEventMotionRequest),
                    std::uint32_t(kHangOn));
    PostToLocalSlot(kMsgActionEvent, mFirst.GetObjectID(), std::int32_t(kEventKeysSet),
                    std::uint16_t(kKeyClimb));
    EXPECT_EQ(mRope->FindSlide(mFirst)->mPoint, place) << "must not return to the top";
    EXPECT_EQ(copy.mMotionRequest, std::uint32_t(kSlideDown));
    EXPECT_NEAR(mSecond.GetPosition().z, mFirst.GetPosition().z, 1.5f);
    live(1.5f, false);
    EXPECT_GT(mSecond.GetPosition().z, -0.3f) << "must not fall through the floor";
    live(1, true);
    EXPECT_FALSE(copy.IsClimbing());
    EXPECT_FALSE(copy.mIsOnRope) << "would slide on the next ladder";
}

} // namespace
