#include "common/code/ui/BFAlphaAnimation.h"

#include "common/code/framework/TestClock.h"
#include "common/code/framework/TestManagers.h"
#include "common/code/ui/BFComponent.h"

#include <gmock/gmock.h>

namespace {

class BFAlphaAnimationTest : public testing::Test {
protected:
    BFAlphaAnimationTest() { TestClock::Wait(100); } // time 0 stands for "never"

    TestManagers mManagers;
    TestClock mClock;
};

TEST_F(BFAlphaAnimationTest, EachCurveProducesItsFactors)
{
    using Curve = BFAlphaAnimation;
    const struct {
        const char* name;
        std::uint16_t kind;
        bool starts;
        std::vector<float> factors; // every 0.25 s; the fade lasts 1 s
    } kCases[] = {
        {"fades out after half a second", Curve::kFadeOut, false, {1, 1, 1, 0.75f, 0.5f, 0.25f, 0, 0}},
        {"pulses", Curve::kPulse, true, {1, 0.75f, 0.5f, 0.25f, 0, 0.25f, 0.5f, 0.75f, 1, 0.75f}},
        {"fades out, then ends", Curve::kFadeOutNotice, true, {1, 0.75f, 0.5f, 0.25f, 0, 0, 1}},
        {"fades in, then ends", Curve::kFadeNotice, true, {0, 0.25f, 0.5f, 0.75f, 1, 1, 1}},
    };
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.name);
        BFAlphaAnimation animation;
        animation.SetTimes(0.5f, 1);
        animation.SetKind(c.kind);
        c.starts ? animation.Start() : animation.Restart();
        std::vector<float> factors;
        for (std::size_t i = 0; i < c.factors.size(); ++i) {
            factors.push_back(animation.Evaluate());
            mClock.Wait(250);
        }
        EXPECT_THAT(factors, testing::Pointwise(testing::FloatNear(0.001f), c.factors));
    }
}

TEST_F(BFAlphaAnimationTest, CallsBackWhenItEnds)
{
    BFComponent component;
    BFAlphaAnimation animation;
    animation.SetTimes(1, 0.5f);
    animation.SetKind(BFAlphaAnimation::kFadeNotice);
    animation.SetEndCallback([](BFComponent& shown) { shown.HideAfterFade(); }, &component);
    animation.Start();
    mClock.Wait(600);
    animation.Evaluate();
    EXPECT_TRUE(component.IsVisible()); // one more frame, with the last factor
    animation.Evaluate();
    EXPECT_FALSE(component.IsVisible());
    EXPECT_FALSE(animation.IsRunning());
}

} // namespace
