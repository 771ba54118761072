#pragma once

#include "platform/os/Clock.h"

// For tests: a game clock that advances by frames of a fixed length, however busy the machine is.
class TestFrames {
public:
    static constexpr std::uint32_t kFrame = 33; // ms

    TestFrames()
    {
        sTicks = 1000;
        SetTickSource([] { return sTicks; });
    }
    ~TestFrames() { SetTickSource(nullptr); }
    TestFrames(const TestFrames&) = delete;
    TestFrames& operator=(const TestFrames&) = delete;

    static void Pass(std::uint32_t frame = kFrame) { sTicks += frame; }

private:
    static inline std::uint32_t sTicks = 0;
};
