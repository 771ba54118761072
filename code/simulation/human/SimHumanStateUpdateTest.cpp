#include "code/simulation/human/SimHumanStateUpdate.h"
#include "code/simulation/human/HumanConstants.h"
#include "code/simulation/human/TestHuman.h"
#include "code/simulation/motion/HumanMotionControlMixer.h"

#include <sstream>

namespace {

using U = SimHumanStateUpdate;

TEST(SimHumanStateUpdate, CarriesChangedParts)
{
    const TestHuman human;
    struct Case {
        const char* name;
        void (*change)(SimHumanState& state);
        int parts;
    };
    const Case kCases[] = {
        {"nothing", [](SimHumanState&) {}, U::kPlace | U::kKeys},
        {"axis", [](SimHumanState& s) { s.mControls.mSideAxis = 1; }, U::kPlace | U::kKeys | U::kAxes},
        {"alertness", [](SimHumanState& s) { s.mControls.mAlertness = 4; },
         U::kPlace | U::kKeys | U::kAlertness},
        {"stance", [](SimHumanState& s) { s.mControls.NoteEvent(kEventStance, 0); },
         U::kPlace | U::kEvents | U::kStance},
    };
    for (const Case& c : kCases) {
        SCOPED_TRACE(c.name);
        SimHumanState before, now;
        c.change(now);
        U update;
        ASSERT_TRUE(update.Compute(now, before));
        EXPECT_EQ(update.GetParts(), c.parts);
        EXPECT_EQ(update.IsKeyFrame(), (c.parts & (U::kEvents | U::kAlertness)) != 0);
    }
}

TEST(SimHumanStateUpdate, KeepsItsValuesWhenPacked)
{
    const TestHuman human;
    SimHumanState state;
    HumanControls& c = state.mControls;
    c.mBodyYaw = 3;
    c.mAimYaw = 6.2f;
    c.mAimPitch = -1;
    c.mPosition = {7.5f, 3, 0.5f};
    c.mRoom = 3;
    c.mKeys = kKeyForward | kSpeedRun;
    c.mStance = kCrouched;
    c.mAlertness = 4;
    c.mMotionRequest = 9;
    c.mSideAxis = -1.75f;
    c.mActionTarget = 70000;
    c.mItem = 2;
    c.mDamage.mCurrent[0] = 3;
    c.mIsStunned = true;
    c.NoteKeys(kKeyForward, kKeyBackward);
    U sent;
    ASSERT_TRUE(sent.Capture(state));
    std::stringstream stream;
    sent.WriteBin(stream);
    const std::string bytes = stream.str();
    U received;
    received.ReadBin(stream);
    EXPECT_TRUE(received.IsKeyFrame());
    SimHumanState copy;
    received.ApplyTo(copy);
    const HumanControls& r = copy.mControls;
    EXPECT_NEAR(r.mBodyYaw, c.mBodyYaw, 0.025f);
    EXPECT_NEAR(r.mAimYaw, c.mAimYaw, 0.025f);
    EXPECT_NEAR(r.mAimPitch, c.mAimPitch, 0.0125f);
    EXPECT_LT(BFVector3::Distance(r.mPosition, c.mPosition), 0.01f);
    EXPECT_EQ(r.mRoom, c.mRoom);
    EXPECT_EQ(r.mKeys, c.mKeys);
    EXPECT_EQ(r.mKeysCleared, kKeyBackward);
    EXPECT_EQ(r.mStance, c.mStance);
    EXPECT_EQ(r.mAlertness, c.mAlertness);
    EXPECT_EQ(r.mMotionRequest, c.mMotionRequest);
    EXPECT_NEAR(r.mSideAxis, c.mSideAxis, 0.02f);
    EXPECT_EQ(r.mForwardAxis, 0);
    EXPECT_EQ(r.mSpeedFactor, 1);
    EXPECT_EQ(r.mActionTarget, c.mActionTarget);
    EXPECT_EQ(r.mItem, c.mItem);
    EXPECT_EQ(r.mDamage.mCurrent, c.mDamage.mCurrent);
    EXPECT_TRUE(r.mIsStunned);

    std::stringstream cut(bytes.substr(0, bytes.size() - 1));
    received.ReadBin(cut);
    EXPECT_FALSE(received.HasChanges());

    c.mPosition = {1e6f, std::nanf(""), -1e6f}; // becomes a corner of the world
    sent.Capture(state);
    std::stringstream far;
    sent.WriteBin(far);
    received.ReadBin(far);
    received.ApplyTo(copy);
    const BFBox& box = BFSimScene::Get()->GetWorldBox();
    EXPECT_NEAR(r.mPosition.x, box.max.x, 2.5f);
    EXPECT_NEAR(r.mPosition.y, box.min.y, 2.5f);
}

TEST(SimHumanStateUpdate, TurnsWishesOfTheAIIntoInput)
{
    const TestHuman yard;
    SimHuman& human = *MakeHuman({6, 6, 0.1f}, 0.5f, BFGameObject::kNoSlot);
    const auto wish = [&human](const HumanControls& wanted) {
        U wishes;
        ASSERT_TRUE(wishes.ComputeForAgent(wanted, human.mState));
        wishes.ApplyAsInput();
    };
    const HumanControls& now = human.mState.mControls;
    HumanControls wanted = now;
    wanted.mBodyYaw = wanted.mAimYaw = 6; // the short way round, over 0
    wanted.mAimPitch = 0.4f;
    wanted.mForwardAxis = 1;
    wanted.mStance = kCrouched;
    wanted.mItem = 3;
    wanted.NoteKeys(kKeyPeekLeft, 0);
    wish(wanted);
    EXPECT_NEAR(now.mBodyYaw, 6, 1e-4f);
    EXPECT_NEAR(now.mAimYaw, 6, 1e-4f);
    EXPECT_NEAR(now.mAimPitch, 0.4f, 1e-4f);
    EXPECT_EQ(now.mKeys & (kMoveKeys | kPeekKeys), kKeyForward | kKeyPeekLeft);
    EXPECT_EQ(now.mStance, kCrouched);
    EXPECT_EQ(now.mItem, 3);

    human.mMixer->Reset(); // ends the crouching motion
    wanted = now;
    wanted.mEvents = 0;
    wanted.mForwardAxis = 0;
    wanted.mStance = kStanding;
    wanted.mAlertness = 4;
    wanted.mWeapon = wanted.mItem = HumanControls::kNoSlot;
    wish(wanted);
    EXPECT_EQ(now.mKeys & kMoveKeys, 0);
    EXPECT_EQ(now.mStance, kStanding);
    EXPECT_EQ(now.mAlertness, 4u);
    EXPECT_EQ(now.mWeapon, HumanControls::kNoSlot) << "puts the weapon away";
    EXPECT_EQ(now.mItem, 3) << "but keeps the item";
}

} // namespace
