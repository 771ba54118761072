#include "code/simulation/human/TestHuman.h"

namespace {

TEST(SimHumanVision, LastsForHalfAMinuteAndComesBackAsSlowly)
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

} // namespace
