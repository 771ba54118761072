#include "common/code/effects/passes/TimedRemapQueue.h"

#include "common/code/core/BFFileSystem.h"
#include "common/code/core/records/TestLog.h"
#include "platform/os/TestFolder.h"

#include <gtest/gtest.h>

namespace {

TEST(BFRemapSettings, FindsElementsByTheirPosition)
{
    const struct {
        const char* name;
        const char* text;
        bool loads, isValid;
        float scale, duration, ramp;
    } kCases[] = {
        {"all",
         "<preset><colorremap><a>3</a><b>0.5</b></colorremap><lightbloom/><combine/>"
         "<timing><a>2</a><b>50</b></timing></preset>",
         true, true, 0.5f, 2, 0.5f},
        {"too much and too little",
         "<preset><colorremap/><lightbloom/><combine/><timing><a>-2</a><b>150</b></timing></preset>", true,
         true, 1, 0, 1},
        {"no timing", "<preset><colorremap><a>3</a><b>0.5</b></colorremap><lightbloom/></preset>", true,
         false, 0.5f, 0, 0},
        {"timing out of place", "<preset><colorremap/><lightbloom/><timing><a>2</a></timing></preset>", true,
         false, 1, 0, 0},
        {"another file", "<options/>", false, false, 1, 0, 0},
    };
    TestLog log;
    TestFolder folder;
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.name);
        TestFolder::Write("data/a.remap", c.text);
        BFFileSystem::Get().BuildRoots("data/");
        BFRemapSettings settings;
        EXPECT_EQ(settings.LoadFromFile("a.remap"), c.loads);
        EXPECT_EQ(TestLog::Take().empty(), c.loads);
        EXPECT_EQ(settings.mIsValid, c.isValid);
        EXPECT_FLOAT_EQ(settings.mScale, c.scale);
        EXPECT_FLOAT_EQ(settings.mDuration, c.duration);
        EXPECT_FLOAT_EQ(settings.mRamp, c.ramp);
    }
    EXPECT_FALSE(BFRemapSettings().LoadFromFile("none.remap"));
}

TEST(TimedRemapQueue, FadesTheHighestPresetInAndOut)
{
    TimedRemapQueue queue;
    queue.mPresets[TimedRemapQueue::kDefault].mDuration = 5;
    queue.mPresets[TimedRemapQueue::kWounded].mDuration = 2;
    queue.mPresets[TimedRemapQueue::kWounded].mRamp = 1;
    queue.mPresets[TimedRemapQueue::kWounded].mRow = 7;
    queue.Push({TimedRemapQueue::kDefault, 0.5f, 10});
    queue.Push({TimedRemapQueue::kWounded, 1, 10});
    queue.Push({99, 1, 10}); // no such preset
    const struct {
        float time, weight;
        int row;
    } kTimes[] = {{10, 0, 0},       {10.2f, 0.5f, 7}, {10.4f, 1, 7},
                  {11.2f, 0.5f, 7}, {12.5f, 0.5f, 0}, {16, 0, 0}};
    for (const auto& [time, weight, row] : kTimes) {
        SCOPED_TRACE(time);
        queue.Update(time * 1000);
        EXPECT_NEAR(queue.Weight(), weight, 1e-3f);
        EXPECT_EQ(queue.GetFrameSettings(false).secondRow, row);
    }
}

TEST(TimedRemapQueue, KeepsItsStrengthWhenThePlayerIsHitAgain)
{
    TimedRemapQueue queue;
    queue.mPresets[TimedRemapQueue::kWounded].mDuration = 2;
    queue.mPresets[TimedRemapQueue::kWounded].mRamp = 1;
    float time = 10;
    for (; time < 12; time += 0.1f) {
        if (time < 11.5f) {
            queue.Push({TimedRemapQueue::kWounded, 1, time});
        }
        const float before = queue.Weight();
        queue.Update(time * 1000);
        EXPECT_GE(queue.Weight(), time < 11.5f ? before : 0.5f) << time;
    }
    queue.Update(14000);
    EXPECT_EQ(queue.Weight(), 0);
}

} // namespace
