#include "code/simulation/human/HumanConstants.h"
#include "code/simulation/human/TestHuman.h"

#include <gmock/gmock.h>
#include <numbers>

namespace {

constexpr float kPi = std::numbers::pi_v<float>;

BFString GetRoomName(const SimHuman& human)
{
    return human.GetRoom() ? human.GetRoom()->GetName() : "";
}

TEST(SimHuman, StandsOnTheFloorBelowItsStart)
{
    const TestHuman human({2.5f, 9.5f, 0.4f}, 1);
    ASSERT_TRUE(&*human);
    EXPECT_TRUE(human->IsLocalPlayerControlled());
    human.Live(0.2f);
    EXPECT_NEAR(human->GetPosition().z, 0, 1e-3f);
    EXPECT_NEAR(human->GetViewPoint().z, kEyeHeight, 1e-3f);
    EXPECT_EQ(GetRoomName(*human), "yard");
    EXPECT_NEAR(human->GetViewDirection().y, std::sin(1.0f), 1e-3f);
    EXPECT_EQ(human->GetHealthState(), SimHuman::kUnhurt);
}

TEST(SimHuman, WalksUntilAWallStopsIt)
{
    const TestHuman human({2.5f, 5.7f, 0.1f});
    human.Press(kMsgMoveForward, true);
    human.Live(1);
    EXPECT_NEAR(human->GetPosition().x, 2.5f + kWalkSpeed, 0.1f);
    human.Press(kMsgRun, true);
    human.Live(1);
    EXPECT_NEAR(human->GetPosition().x, 2.5f + kWalkSpeed + kRunSpeed, 0.2f);
    human.Live(3);
    EXPECT_NEAR(human->GetPosition().x, 14 - kHumanRadius, 0.05f) << "must stop at the wall of the hall";
    EXPECT_NEAR(human->GetPosition().y, 5.7f, 0.05f);
    human.Press(kMsgMoveForward, false);
    human.Press(kMsgStepLeft, true);
    human.Live(0.5f);
    EXPECT_GT(human->GetPosition().y, 6.2f) << "must slide along the wall";
}

TEST(SimHuman, WalksAroundOthers)
{
    const TestHuman human({2.5f, 9.5f, 0.1f});
    const SimHuman* const other = MakeHuman({5, 9.5f, 0.1f}, 0, BFGameObject::kNoSlot);
    human.Press(kMsgMoveForward, true);
    float nearest = 10;
    for (int i = 0; i < 120; ++i) {
        human.Live(0.016f);
        nearest = std::min(nearest, BFVector3::Distance(human->GetPosition(), other->GetPosition()));
    }
    EXPECT_GT(nearest, 2 * kHumanRadius);
    EXPECT_NEAR(other->GetPosition().x, 5, 1e-3f);
    EXPECT_NEAR(human->GetPosition().z, 0, 0.01f);
}

TEST(SimHuman, GoesThroughOpeningsIntoOtherRooms)
{
    const TestHuman human({12.5f, 9, 0.1f});
    human.Press(kMsgMoveForward, true);
    human.Live(2);
    EXPECT_GT(human->GetPosition().x, 15.5f);
    EXPECT_EQ(GetRoomName(*human), "hall");
    human.Press(kMsgMoveForward, false);
    human.Press(kMsgMoveBackward, true);
    human.Live(2);
    EXPECT_EQ(GetRoomName(*human), "yard");
}

TEST(SimHuman, BodyFollowsTheView)
{
    const TestHuman human;
    human.Press(kMsgLookYaw, 0.9f);
    human.Press(kMsgLookPitch, 4.0f);
    human.Live(0.5f);
    EXPECT_NEAR(human->mState.mControls.mAimPitch, kMostPitch, 1e-4f);
    EXPECT_NEAR(human->mState.mControls.mBodyYaw, 0, 1e-4f) << "must not turn yet";
    human.Press(kMsgLookYaw, 0.6f);
    human.Live(1);
    EXPECT_NEAR(human->mState.mControls.mBodyYaw, 1.5f, 1e-3f);
    human.Press(kMsgLookYaw, kPi);
    human.Press(kMsgMoveForward, true);
    human.Live(0.1f);
    EXPECT_NEAR(human->mState.mControls.mBodyYaw, 1.5f + kPi, 1e-3f) << "must face the view when moving";
}

TEST(SimHuman, FallsFromALedge)
{
    const TestHuman human({12, 1.9f, 2.5f}, kPi); // beside the ladder
    EXPECT_NEAR(human->GetPosition().z, 2.4f, 1e-3f);
    human.Press(kMsgMoveForward, true);
    float height = human->GetPosition().z;
    float deepest = 0;
    for (int i = 0; i < 120; ++i) {
        human.Live(0.016f);
        deepest = std::max(deepest, height - human->GetPosition().z);
        height = human->GetPosition().z;
    }
    EXPECT_NEAR(height, 0, 1e-3f);
    EXPECT_LT(deepest, 0.2f) << "must not drop so far in one frame";
}

TEST(SimHuman, CrouchesAndStandsUp)
{
    const TestHuman human;
    human.Press(kMsgToggleStance, true);
    human.Live(0.1f);
    EXPECT_EQ(human->GetStance(), kCrouched);
    EXPECT_NEAR(human->GetViewPoint().z, kCrouchedHeight * kHumanScale, 0.02f);
    human.Press(kMsgToggleStance, true);
    human.Live(0.1f);
    EXPECT_EQ(human->GetStance(), kStanding);
    EXPECT_NEAR(human->GetPosition().z, 0, 1e-3f);

    // The collision shape of people led by the AI changes some frames later.
    SimHuman* const guard = MakeHuman({5, 9.5f, 0}, 0, BFGameObject::kNoSlot);
    human.Live(0.2f);
    for (const std::int32_t stance : {kCrouched, kStanding}) {
        guard->mState.mControls.mStance = stance;
        for (int frame = 0; frame < 8; ++frame) {
            guard->Update();
            EXPECT_NEAR(guard->GetPosition().z, 0, 0.05f) << stance << ", frame " << frame;
        }
    }
}

TEST(SimHuman, WeakerPlayerClassIsNotWounded)
{
    const TestHuman human;
    OzeStateMgr& state = *OzeStateMgr::Get();
    state.SetState(BFGameStateMgr::MakeState(BFGameStateMgr::kTypePlaying, BFGameStateMgr::kHost));
    state.GetPlayer(2).mDetails.mPlayerClass = clsRecon;
    const SimHuman* const scout = MakeHuman({5, 7, 0.1f}, 0, 2);
    OzeMessageMgr::Get()->Update();
    const DamageModel& damage = scout->mState.mControls.mDamage;
    EXPECT_LT(damage.mMaximum[1], DamageModel().mMaximum[1]);
    EXPECT_TRUE(std::ranges::equal(damage.mCurrent, damage.mMaximum));
}

TEST(SimHumanState, RecordsTheEventsOfAFrame)
{
    const TestHuman human;
    const HumanControls& controls = human->mState.mControls;
    human.Press(kMsgRequestFire, true);
    human.Press(kMsgRequestFire, false);
    human.Press(kMsgMoveForward, true);
    human.Press(kMsgMoveBackward, true);
    EXPECT_EQ(controls.mEvents, kEventStopFire | kEventKeysSet | kEventKeysCleared);
    EXPECT_EQ(controls.mKeys & kMoveKeys, kKeyBackward) << "opposite keys must exclude each other";
    EXPECT_EQ(controls.mKeysSet, kKeyBackward);
    EXPECT_EQ(controls.mKeysCleared, kKeyForward);
    human.Live(0.016f);
    EXPECT_EQ(controls.mEvents & ~(kEventKeysSet | kEventKeysCleared), 0u);
}

TEST(SimHumanState, CountsWoundsByLocation)
{
    const TestHuman human;
    DamageInfo wound;
    wound.mAmount = 5;
    wound.mPart = std::uint32_t(HumanBone::Head);
    human->ApplyDamage(wound);
    EXPECT_EQ(human->GetHealthState(), SimHuman::kCritical);
    human->ApplyDamage(wound);
    EXPECT_TRUE(human->IsHeadDestroyed());
    EXPECT_TRUE(human->IsDamageFlagSet());
}

TEST(SimHumanState, RejectsNaN)
{
    const TestHuman human;
    for (const std::uint16_t id : {kMsgSetBodyYaw, kMsgSetAimYaw, kMsgSetAimPitch, kMsgSetForwardAxis}) {
        human.Press(id, std::nanf(""));
    }
    human.Press(kMsgSetPosition, BFVector3{0, std::nanf(""), 0}, human->GetRoom()->GetID(), true);
    human.Live(0.1f);
    EXPECT_NEAR(human->GetPosition().y, 9.5f, 1e-3f);
    EXPECT_NEAR(human->GetViewDirection().x, 1, 1e-3f);
}

} // namespace
