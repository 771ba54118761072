#include "code/simulation/human/HumanConstants.h"
#include "code/simulation/human/TestHuman.h"
#include "code/simulation/motion/HumanMotionControlMixer.h"
#include "code/simulation/motion/HumanMotionEvents.h"

#include <numbers>

namespace {

// A person, and their replica as on another machine, both in the same yard.
class SimHumanReplicationTest : public testing::Test {
protected:
    void SetUp() override
    {
        constexpr std::uint8_t kOtherMachine = 5;
        mCopy = MakeHuman({2.5f, 5.7f, 0.1f}, 0, BFGameObject::kNoSlot);
        ASSERT_TRUE(mCopy);
        mCopy->SetOwnerSlot(kOtherMachine);
        mCopy->SetControlState(BFGameObject::kReplica);
    }
    void Live(float seconds)
    {
        constexpr float kFrame = 0.016f;
        for (float time = 0; time < seconds; time += kFrame) {
            if (mHuman->HasStateChanges()) {
                const BFRef<BFObjectStateUpdate> update = mHuman->MakeStateUpdate();
                update->SetObjectID(mCopy->GetObjectID());
                if (update->IsKeyFrame() && (mIsCutOff || mLosesKeyFrames)) {
                    mLost.push_back(update);
                } else if (!mIsCutOff) { // other updates aren't sent again
                    PostToLocalSlot(kMsgHumanStateUpdate, mCopy->GetObjectID(), update);
                }
                ++mSent;
            }
            const BFVector3 before = mCopy->GetPosition();
            mCopy->ProcessStateUpdates();
            mCopy->RemovePhysicsObjects(); // both are in the same place
            mHuman.Live(kFrame);
            mCopy->AddPhysicsObjects();
            mHuman->RemovePhysicsObjects();
            mCopy->Update();
            mHuman->AddPhysicsObjects();
            mLongestStep = std::max(mLongestStep, BFVector3::Distance(mCopy->GetPosition(), before));
        }
    }
    void Mount() // the ladder in view
    {
        mCopy->RemovePhysicsObjects(); // would hide the ladder
        mHuman->mUse.mIsRefreshDue = true;
        mHuman->UpdateInteractionTarget();
        mCopy->AddPhysicsObjects();
        mHuman.Press(kMsgRequestAction, true, std::int32_t(-1));
        ASSERT_TRUE(mHuman->mState.mControls.IsClimbing());
    }
    void RepeatWhatWasLost()
    {
        mLosesKeyFrames = mIsCutOff = false;
        while (!mLost.empty()) {
            RepeatFirstLoss();
        }
    }
    void RepeatFirstLoss()
    {
        PostToLocalSlot(kMsgHumanStateUpdate, mCopy->GetObjectID(), mLost.front());
        mLost.pop_front();
    }
    float GetDistance() const { return BFVector3::Distance(mHuman->GetPosition(), mCopy->GetPosition()); }

    TestHuman mHuman{{2.5f, 5.7f, 0.1f}};
    SimHuman* mCopy = nullptr;
    int mSent = 0;
    float mLongestStep = 0; // furthest that the copy moved in one frame
    bool mLosesKeyFrames = false, mIsCutOff = false;
    std::deque<BFRef<BFObjectStateUpdate>> mLost;
};

TEST_F(SimHumanReplicationTest, ReplicaFollowsItsOwner)
{
    mHuman.Press(kMsgMoveForward, true);
    mHuman.Press(kMsgLookYaw, 0.3f);
    Live(1.5f);
    EXPECT_LT(GetDistance(), 0.3f);
    EXPECT_TRUE(mCopy->mState.mControls.IsMoving());
    mHuman.Press(kMsgMoveForward, false);
    mHuman.Press(kMsgToggleStance, true);
    Live(1);
    EXPECT_LT(GetDistance(), 0.05f);
    EXPECT_EQ(mCopy->GetStance(), kCrouched);
    EXPECT_NEAR(mCopy->mState.mControls.mAimYaw, 0.3f, 0.03f);
    EXPECT_FALSE(mCopy->mState.mControls.IsMoving());
}

TEST_F(SimHumanReplicationTest, ReplicaReactsAtOnceAfterStandingStill)
{
    Live(12);
    mHuman.Press(kMsgLookYaw, 2.4f);
    Live(0.3f);
    EXPECT_NEAR(mCopy->mState.mControls.mAimYaw, mHuman->mState.mControls.mAimYaw, 0.1f);
    mHuman.Press(kMsgMoveForward, true);
    for (int i = 0; i < 10; ++i) {
        Live(0.1f);
        EXPECT_LT(GetDistance(), 0.3f);
    }
}

TEST_F(SimHumanReplicationTest, ReplicaTurnsSmoothly)
{
    const HumanControls& copy = mCopy->mState.mControls;
    mHuman.Press(kMsgLookYaw, 0.8f); // the body follows with the first step
    Live(0.5f);
    mHuman.Press(kMsgMoveForward, true);
    Live(0.05f);
    for (int i = 0; i < 20; ++i) {
        Live(0.016f);
        EXPECT_NEAR(copy.mBodyYaw, copy.mAimYaw, 0.1f) << "must not turn back";
    }
    mHuman.Press(kMsgMoveForward, false);

    float last = copy.mBodyYaw;
    for (int i = 0; i < 200; ++i) {
        mHuman.Press(kMsgLookYaw, 0.016f);
        Live(0.016f);
        const float turn = GetTurn(std::exchange(last, copy.mBodyYaw), copy.mBodyYaw);
        EXPECT_GT(turn, -0.0001f) << "must not turn back in frame " << i;
        EXPECT_LT(turn, 0.1f) << "must not jerk in frame " << i;
    }
}

TEST_F(SimHumanReplicationTest, ReplicaLooksAsideWithoutTurning)
{
    Live(1);
    mCopy->SetAimYaw(1.7f); // as far as guards do
    Live(0.5f);
    EXPECT_EQ(mCopy->mState.mControls.mBodyYaw, 0);
}

TEST_F(SimHumanReplicationTest, PassengerTurnsWithTheSeatAndTheView)
{
    const HumanControls& copy = mCopy->mState.mControls;
    mCopy->mSeat.mHelicopter = 0;
    mHuman.Press(kMsgTurnBody, 0.5f);
    Live(0.5f);
    EXPECT_EQ(copy.mBodyYaw, 0);
    mHuman.Press(kMsgLookYaw, 3.0f);
    Live(1);
    EXPECT_LT(GetTurn(copy.mBodyYaw, copy.mAimYaw), 1.6f) << "the spine must not twist further";
}

TEST_F(SimHumanReplicationTest, ReplicaMovesSmoothlyAfterPacketLoss)
{
    mHuman.Press(kMsgRun, true);
    mHuman.Press(kMsgMoveForward, true);
    Live(0.8f);
    mLosesKeyFrames = true;
    mHuman.Press(kMsgMoveForward, false);
    Live(0.4f);
    EXPECT_LT(GetDistance(), 1) << "places must arrive even if events are lost";
    RepeatWhatWasLost();
    Live(0.4f);
    EXPECT_LT(GetDistance(), 0.05f);
    EXPECT_LT(mLongestStep, 0.2f);

    mHuman->PlaceAt(mHuman->GetPosition() - BFVector3{3, 0, 0});
    Live(0.05f);
    EXPECT_LT(GetDistance(), 0.05f) << "a teleport must apply at once";
}

TEST_F(SimHumanReplicationTest, LatePlacesDoNotPullTheReplicaBack)
{
    mHuman.Press(kMsgMoveForward, true);
    Live(1);
    mIsCutOff = true;
    Live(0.25f);
    RepeatWhatWasLost();
    Live(0.016f);
    SimHumanState passedOn; // by the host to its other guests
    mCopy->MakeStateUpdate()->ApplyTo(passedOn);
    EXPECT_NEAR(passedOn.mControls.mPosition.x, mHuman->GetPosition().x, 0.1f);
    for (int i = 0; i < 10; ++i) {
        const float before = mCopy->GetPosition().x;
        Live(0.016f);
        EXPECT_GT(mCopy->GetPosition().x, before) << i;
    }
}

TEST_F(SimHumanReplicationTest, LatePlacesStayInFrontOfWalls)
{
    for (SimHuman* const human : {&*mHuman, mCopy}) {
        human->PlaceAt({2.5f, 3.5f, 0.1f});
    }
    mHuman.Press(kMsgLookYaw, std::numbers::pi_v<float>);
    mHuman.Press(kMsgRun, true);
    mHuman.Press(kMsgMoveForward, true);
    Live(2);
    mIsCutOff = true;
    while (mLost.empty()) {
        Live(0.016f);
    }
    Live(0.25f);
    RepeatWhatWasLost();
    Live(0.016f);
    constexpr float kRadius = 0.4f; // of a person at the wall
    EXPECT_NEAR(mCopy->mReplica.mReceived.mControls.mPosition.x, mHuman->GetPosition().x, kRadius);
}

TEST_F(SimHumanReplicationTest, ReplicaStopsEvenIfTheEventIsLost)
{
    mHuman.Press(kMsgMoveForward, true);
    Live(0.8f);
    mLosesKeyFrames = true;
    mHuman.Press(kMsgMoveForward, false);
    Live(0.8f);
    EXPECT_FALSE(mCopy->mState.mControls.IsMoving());
    EXPECT_LT(GetDistance(), 0.05f);

    mHuman.Press(kMsgMoveBackward, true);
    Live(0.4f);
    EXPECT_TRUE(mCopy->mState.mControls.IsMoving());
    mHuman.Press(kMsgMoveBackward, false);
    Live(0.4f);
    while (!mLost.empty()) { // one by one; each reports the keys released since
        RepeatFirstLoss();
        Live(0.1f);
        EXPECT_FALSE(mCopy->mState.mControls.IsMoving());
    }
}

TEST_F(SimHumanReplicationTest, AlertnessArrivesDespitePacketLoss)
{
    Live(1);
    mIsCutOff = true;
    PostToLocalSlot(kMsgSetAlertness, mHuman->GetObjectID(), Alertness::kCombat);
    Live(0.1f);
    RepeatWhatWasLost();
    Live(0.1f);
    EXPECT_EQ(mCopy->mState.mControls.mAlertness, Alertness::kCombat);
}

TEST_F(SimHumanReplicationTest, ReplicaCatchesUpSoonAfterAGapInTheConnection)
{
    BFGameRulesMgr::Get()->SetTeamAuthority(mCopy->GetOwnerSlot(), kPlayersTeam); // as on a client
    mIsCutOff = true;
    mHuman.Press(kMsgMoveForward, true);
    for (int i = 0; i < 20; ++i) {
        mHuman.Press(kMsgStepLeft, i % 2 == 0);
        Live(0.3f);
    }
    mHuman.Press(kMsgMoveForward, false);
    Live(1); // standing people send few updates, so none may hide the fault
    EXPECT_GT(GetDistance(), 3);
    RepeatWhatWasLost();
    Live(0.1f);
    EXPECT_LT(GetDistance(), 0.3f);
}

TEST_F(SimHumanReplicationTest, ReplicaSqueezesThroughGapsLikeItsOwner)
{
    constexpr BFVector3 kGap = {9.17f, 0.21f, 0};
    mHuman->SetSideShape(true);
    mHuman->PlaceAt(kGap);
    mCopy->PlaceAt(kGap);
    mHuman.Press(kMsgLookYaw, 1.0f);
    mHuman.Press(kMsgMoveForward, true);
    for (int i = 0; i < 10; ++i) {
        Live(0.1f);
        EXPECT_LT(GetDistance(), 0.4f);
    }
    EXPECT_EQ(mCopy->mBody.mRadius, kHumanRadius);
}

TEST_F(SimHumanReplicationTest, ReplicaOfAPlayerStaysOutOfNarrowGaps)
{
    constexpr std::uint8_t kOtherPlayer = 10;
    constexpr BFVector3 kShelf = {14.7f, 4.6f, 0}; // between its end and the wall is a gap of 0.4 m
    mCopy->SetControllerSlot(kOtherPlayer);
    mHuman->PlaceAt(kShelf);
    mCopy->PlaceAt(kShelf);
    mHuman.Press(kMsgLookYaw, 1.65f);
    mHuman.Press(kMsgRun, true);
    mHuman.Press(kMsgMoveForward, true);
    for (int i = 0; i < 20; ++i) {
        RepeatWhatWasLost();
        mLosesKeyFrames = i % 3 == 0;
        Live(0.1f);
        EXPECT_LT(GetDistance(), 0.4f);
    }
}

TEST_F(SimHumanReplicationTest, IdlePeopleRarelySendUpdates)
{
    Live(0.5f);
    mSent = 0;
    Live(4);
    EXPECT_EQ(mSent, 2) << "expected one key frame every 2 s";
    mHuman.Press(kMsgLookYaw, 0.07f); // 4 degrees
    Live(0.4f);
    EXPECT_EQ(mSent, 2);
    mHuman.Press(kMsgLookYaw, 0.03f);
    Live(0.1f);
    EXPECT_EQ(mSent, 3);
}

TEST_F(SimHumanReplicationTest, ReplicaClimbsInStepWithItsOwner)
{
    for (SimHuman* const human : {&*mHuman, mCopy}) {
        human->PlaceAt({9.6f, 1.25f, 0.1f});
    }
    mHuman.Press(kMsgLookPitch, 0.3f);
    Live(0.5f);
    Mount();
    Live(0.3f);
    EXPECT_NEAR(mCopy->mState.mControls.mAimPitch, 0, 0.01f) << "climbers look ahead";
    mHuman.Press(kMsgMoveForward, true);
    for (int i = 0; i < 20; ++i) {
        Live(0.1f);
        EXPECT_NEAR(mCopy->GetPosition().z, mHuman->GetPosition().z, 0.1f);
    }
}

TEST_F(SimHumanReplicationTest, ReplicaNeverMountsALadderOnItsOwn)
{
    mCopy->PlaceAt({8.5f, 1.25f, 0.1f}); // too far away for players
    mCopy->Update();
    PostToLocalSlot(kMsgActionEvent, mCopy->GetObjectID(), std::int32_t(kEventAction), std::int32_t(-1));
    EXPECT_TRUE(mCopy->mUse.mLadder);
    EXPECT_FALSE(mCopy->mState.mControls.IsClimbing());
}

TEST_F(SimHumanReplicationTest, OnlyTheMotionTurnsAReplicaAtTheTopOfALadder)
{
    const auto turnByMotion = [](SimHuman& human) {
        GetHumanMotionEvents().Create(0, "AdjustFacing%180")->Fire(*human.mMixer, {});
    };
    for (SimHuman* const human : {&*mHuman, mCopy}) {
        human->PlaceAt({11.9f, 1.25f, 2.5f});
        human->SetAimYaw(std::numbers::pi_v<float>);
    }
    mHuman->SetAimPitch(0.93f);
    Live(2);
    mLosesKeyFrames = true; // the copy starts to climb later than its owner
    Mount();
    Live(0.3f);
    turnByMotion(*mHuman);
    Live(0.4f);
    RepeatWhatWasLost();
    for (const float side : {-1.0f, 1.0f}) {
        for (int i = 0; i < 10; ++i) {
            Live(0.016f);
            EXPECT_NEAR(mCopy->mState.mLife.mFacing.x, side, 0.01f) << i;
        }
        turnByMotion(*mCopy);
    }
}

// After a gap in the connection, all delayed places and shots arrive together.
TEST_F(SimHumanReplicationTest, CanReachPlacesOfQueuedUpdates)
{
    const BFVector3 start = mCopy->GetPosition();
    const auto tell = [this](const BFVector3& place) {
        mHuman->PlaceAt(place);
        const auto update = BFRef<SimHumanStateUpdate>::Take(new SimHumanStateUpdate);
        update->Capture(mHuman->mState);
        mCopy->mReplica.mKeyFrames.push_back(update);
    };
    const BFVector3 far = start + BFVector3{7, 0, 1.5f};
    EXPECT_FALSE(mCopy->CanReach(far));
    tell(start + BFVector3{3, 0, 0.1f});
    tell(start + BFVector3{6, 0, 0.1f});
    EXPECT_TRUE(mCopy->CanReach(far));
    mCopy->mReplica.mKeyFrames.pop_front();
    EXPECT_FALSE(mCopy->CanReach(far)) << "must be too far to run between two updates";

    mCopy->mReplica.mKeyFrames.clear();
    mCopy->PlaceAt(start + BFVector3{5, 0, 0.1f});
    tell(start + BFVector3{0.5f, 0, 0.1f});
    mCopy->ProcessStateUpdates();
    EXPECT_FALSE(mCopy->IsNetDirty()) << "must accept places that lag behind the copy";
}

// A retransmitted shot arrives after newer places.
TEST_F(SimHumanReplicationTest, CanReachRecentPlaces)
{
    const BFVector3 start = mCopy->GetPosition();
    mHuman.Press(kMsgRun, true);
    mHuman.Press(kMsgMoveForward, true);
    Live(1.5f);
    ASSERT_GT(BFVector3::Distance(mCopy->GetPosition(), start), 4);
    EXPECT_TRUE(mCopy->CanReach(start));
    mHuman.Press(kMsgMoveForward, false);
    Live(6);
    EXPECT_FALSE(mCopy->CanReach(start));
}

TEST_F(SimHumanReplicationTest, RejectsPlacesThatAreTooFarAway)
{
    mHuman.Press(kMsgMoveForward, true);
    Live(0.5f);
    ASSERT_TRUE(mCopy->mState.mControls.IsMoving());
    mHuman.Press(kMsgMoveForward, false);
    mHuman->PlaceAt({9, 5.7f, 0.1f});
    const BFVector3 before = mCopy->GetPosition();
    const BFRef<BFObjectStateUpdate> update = mHuman->MakeStateUpdate();
    update->SetObjectID(mCopy->GetObjectID());
    mCopy->mReplica.mKeyFrames.push_back(static_cast<SimHumanStateUpdate*>(update.Get()));
    mCopy->ProcessStateUpdates();
    EXPECT_LT(BFVector3::Distance(mCopy->GetPosition(), before), 0.1f);
    EXPECT_TRUE(mCopy->IsNetDirty()) << "the owner must get the valid place";
    EXPECT_FALSE(mCopy->mState.mControls.IsMoving()) << "events must apply all the same";
}

} // namespace
