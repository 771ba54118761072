#pragma once

#include "common/code/framework/BFClockMgr.h"
#include "platform/os/Clock.h"

// Freezes the game time until the test calls Wait. Needs TestManagers.
class TestClock {
public:
    TestClock()
    {
        sTicks = 1000;
        SetTickSource([] { return sTicks; });
        BFClockMgr::Get()->GetGameTimer().Reset(false);
    }
    ~TestClock() { SetTickSource(nullptr); }
    TestClock(const TestClock&) = delete;
    TestClock& operator=(const TestClock&) = delete;

    static void Wait(std::uint32_t milliseconds)
    {
        sTicks += milliseconds;
        BFClockMgr::Get()->Update();
    }

private:
    static inline std::uint32_t sTicks;
};
