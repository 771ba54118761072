#include "common/code/framework/BFTimer.h"

#include "platform/os/Clock.h"

#include <cmath>
#include <gtest/gtest.h>
#include <sstream>

namespace {

std::uint32_t gNow = 0;

class BFTimerTest : public testing::Test {
protected:
    BFTimerTest()
    {
        SetTickSource([] { return gNow; });
    }
    ~BFTimerTest() override { SetTickSource(nullptr); }
    static void Pass(BFTimer& timer, std::uint32_t milliseconds)
    {
        gNow += milliseconds;
        timer.Step();
    }
};

TEST_F(BFTimerTest, LongFramesAreClampedUnlessTimeRunsFaster)
{
    const struct {
        bool clamp;
        float scale;
        std::uint32_t frame;
        float time;
    } kCases[] = {{true, 1, 16, 0.016f},
                  {true, 1, 2000, 0.1f},
                  {false, 1, 2000, 2},
                  {true, 0.5f, 40, 0.02f},
                  {true, 2, 200, 0.4f}};
    for (const auto& c : kCases) {
        BFTimer timer;
        timer.Reset(c.clamp);
        timer.SetScale(c.scale);
        Pass(timer, c.frame);
        EXPECT_FLOAT_EQ(timer.GetTime(), c.time);
        EXPECT_FLOAT_EQ(timer.GetFrameTime(), c.time);
    }
}

TEST_F(BFTimerTest, OverflowCausesNoNegativeFrameTime)
{
    BFTimer timer;
    for (const std::uint32_t frame : {0x7FFFFF00u, 0x7FFFFF00u, 1000u}) {
        Pass(timer, frame);
        EXPECT_GE(timer.GetFrameTime(), 0);
    }
}

TEST_F(BFTimerTest, FrameTimeStaysExactForDays)
{
    constexpr std::uint32_t kDay = 24 * 60 * 60 * 1000;
    BFTimer timer;
    Pass(timer, 3 * kDay);
    Pass(timer, 7);
    EXPECT_FLOAT_EQ(timer.GetFrameTime(), 0.007f);
}

TEST_F(BFTimerTest, FrozenTimeIsNotCountedEvenAfterALoad)
{
    BFTimer timer;
    Pass(timer, 50);
    timer.Freeze();
    Pass(timer, 1000);
    EXPECT_FLOAT_EQ(timer.GetTime(), 0.05f);
    EXPECT_EQ(timer.GetFrameTime(), 0);

    std::stringstream stream;
    timer.WriteBin(stream);
    EXPECT_EQ(stream.str().size(), BFTimer::kBinarySize);
    BFTimer loaded;
    loaded.ReadBin(stream);
    Pass(loaded, 70);
    loaded.Unfreeze();
    Pass(loaded, 30);
    EXPECT_FLOAT_EQ(loaded.GetTime(), 0.08f);
}

TEST_F(BFTimerTest, InvalidTimeScalesAreRejected)
{
    for (const float scale : {-1.0f, 1e30f, NAN}) {
        BFTimer timer, loaded;
        timer.SetScale(scale);
        std::stringstream stream;
        timer.WriteBin(stream);
        loaded.ReadBin(stream);
        EXPECT_TRUE(stream.fail()) << scale;
    }
}

} // namespace
