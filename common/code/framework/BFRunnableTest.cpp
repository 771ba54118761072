#include "common/code/framework/BFRunnable.h"

#include <gtest/gtest.h>

namespace {

class TestRunnable : public BFRunnable {
public:
    std::uint16_t GetClassID() const override { return 1; }
    void Update() override { ++mUpdates; }
    int mUpdates = 0;
    int mHandlerStatus = 0;
    bool mFinished = false;

protected:
    int InitHandlers() override { return mHandlerStatus; }
    int InitFinish() override
    {
        mFinished = true;
        return 0;
    }
};

using R = TestRunnable;
struct Case {
    const char* name;
    std::vector<void (R::*)()> calls;
    std::uint16_t state;
};

const Case kCases[] = {
    {"fresh start", {&R::Start}, 0x20},
    {"pause survives a stop", {&R::Start, &R::Pause, &R::Stop}, 0x32},
    {"and the next start", {&R::Start, &R::Pause, &R::Stop, &R::Start}, 0x22},
    {"held and released again", {&R::Start, &R::Hold, &R::Unhold}, 0x20},
    {"nothing revives a released one",
     {&R::Hold, &R::Release, &R::Start, &R::Pause, &R::Hold, &R::Unhold},
     64},
};

TEST(BFRunnable, StateWordFollowsTheCalls)
{
    for (const Case& c : kCases) {
        SCOPED_TRACE(c.name);
        TestRunnable runnable;
        for (const auto call : c.calls) {
            (runnable.*call)();
        }
        EXPECT_EQ(runnable.GetState(), c.state);
    }
}

TEST(BFRunnable, ChildrenFollowTheirParentAndAreUpdatedAsOftenAsAdded)
{
    class Parent : public TestRunnable {
    public:
        void Update() override { BFRunnable::Update(); }
    } parent;
    TestRunnable child;
    parent.AddChild(&child);
    parent.AddChild(&child);
    parent.Start();
    parent.Update();
    EXPECT_TRUE(child.IsRunning());
    EXPECT_EQ(child.mUpdates, 2);
    parent.Release();
    EXPECT_TRUE(child.IsReleased());
}

TEST(BFRunnable, FailedPhaseEndsTheInitialisation)
{
    TestRunnable runnable;
    runnable.mHandlerStatus = -1;
    EXPECT_EQ(runnable.Initialize(), -1);
    EXPECT_FALSE(runnable.mFinished);
    EXPECT_FALSE(runnable.IsInitialized());
    runnable.mHandlerStatus = 0;
    EXPECT_EQ(runnable.Initialize(), 0);
    EXPECT_TRUE(runnable.IsInitialized());
}

} // namespace
