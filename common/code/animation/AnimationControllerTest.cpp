#include "common/code/animation/AnimationController.h"

#include <gtest/gtest.h>
#include <sstream>

namespace {

class Controller : public AnimationController {
public:
    void Update(float) override {}
};

} // namespace

TEST(AnimationController, MapsWorldTimeToAnimationTime)
{
    const struct {
        LoopMode loop;
        float start, end, time, expected;
    } kCases[] = {
        {LoopMode::Once, 2, 6, 3, 3},       {LoopMode::Once, 2, 6, 9, 6},
        {LoopMode::Loop, 2, 6, 9, 3},       {LoopMode::Loop, 2, 2, 9, 2},
        {LoopMode::PingPong, 0, 4, 3, 3},   {LoopMode::PingPong, 0, 4, 6, 2},
        {LoopMode::PingPong, 0, 10, 16, 4}, {LoopMode(9), 0, 10, 4, 4}, // unknown: no speed and offset
    };
    for (const auto& c : kCases) {
        Controller controller;
        controller.mTiming.loop = c.loop;
        controller.SetRange(c.start, c.end);
        controller.mTiming.speed = 2;
        controller.mTiming.offset = 1;
        const bool isKnown = c.loop != LoopMode(9);
        EXPECT_EQ(controller.MapTime(isKnown ? (c.time - 1) / 2 : c.time), c.expected) << c.time;
    }
}

TEST(AnimationController, AnchoredAnimationStartsAtTheFirstTime)
{
    Controller controller;
    controller.mTiming.anchor = 1;
    controller.SetRange(5, 100);
    controller.mTiming.speed = 2;
    EXPECT_EQ(controller.MapTime(7), 5);
    EXPECT_EQ(controller.MapTime(8), 7);
}

TEST(AnimationController, ReadsBackItsRecords)
{
    Controller written, read;
    written.mIsAnimated = true;
    written.mTiming = {1, LoopMode::PingPong, 0.5f, 1, 2, 3, 4};
    written.mIsPaused = false;
    std::stringstream stream;
    written.WriteBin(stream);
    EXPECT_EQ(stream.str().size(), 33u);
    written.WriteSettings(stream);
    EXPECT_EQ(stream.str().size(), 64u);
    read.ReadBin(stream);
    EXPECT_TRUE(read.mIsAnimated && read.mRestart && !read.mIsPaused);
    EXPECT_EQ(read.mTiming.loop, LoopMode::PingPong);
    EXPECT_EQ(read.mTiming.offset, 4);
}

TEST(AnimationControllerList, TracksLiveControllers)
{
    auto controller = std::make_unique<Controller>();
    const AnimationController& former = *controller;
    EXPECT_TRUE(AnimationControllerList::Find(former));
    controller.reset();
    EXPECT_FALSE(AnimationControllerList::Find(former));
}
