#include "code/simulation/human/TestHuman.h"
#include "code/simulation/objects/TestThings.h"

namespace {

TEST(SimHumanVision, DrainsAndRechargesInHalfAMinute)
{
    const TestHuman human;
    const HumanVision& vision = human->mVision;
    const auto wait = [&](std::uint32_t seconds) {
        TestClock::Wait(seconds * 1000);
        human->Update();
    };
    human.Press(kMsgToggleSpecialVision, true);
    EXPECT_EQ(vision.mMode, HumanVision::kSpecial);
    wait(10);
    EXPECT_NEAR(human->GetVisionCharge(), 2 / 3.0f, 0.01f);
    wait(21);
    EXPECT_EQ(vision.mMode, HumanVision::kNone);
    EXPECT_TRUE(human->IsSpecialVisionUnavailable());
    wait(0);
    human.Press(kMsgToggleSpecialVision, true);
    EXPECT_EQ(vision.mMode, HumanVision::kNone);
    wait(20);
    human.Press(kMsgToggleSpecialVision, true);
    EXPECT_EQ(vision.mMode, HumanVision::kSpecial);
    wait(0);
    EXPECT_NEAR(human->GetVisionCharge(), 2 / 3.0f, 0.02f);

    human.Press(kMsgToggleNightVision, true);
    EXPECT_EQ(vision.mMode, HumanVision::kNight);
    human.Press(kMsgToggleNightVision, true);
    EXPECT_EQ(vision.mMode, HumanVision::kNone);
}

TEST(SimHumanVision, IsNotDrainedByScenes)
{
    const TestThings things;
    SimHuman& human = *MakeHuman({2.5f, 9.5f, 0.1f}, 0, 0);
    const auto wait = [&](std::uint32_t seconds) {
        TestClock::Wait(seconds * 1000);
        human.Update();
    };
    PostToLocalSlot(kMsgToggleSpecialVision, human.GetObjectID(), true);
    wait(10);
    EXPECT_EQ(human.mVision.mMode, HumanVision::kSpecial);
    OzeSimulationMgr::Get()->SetFrozen(true);
    wait(1);
    EXPECT_EQ(human.mVision.mMode, HumanVision::kNone);
    wait(20);
    EXPECT_EQ(human.GetVisionCharge(), 1);
}

} // namespace
