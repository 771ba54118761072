#pragma once

#include "common/code/core/BFString.h"

#include <array>
#include <vector>

// Per-frame counters. The console commands "counters" and "timers" control what is displayed.
namespace BFE::Counter {

// Call sites keep a reference: static CounterData& draws = Create("Rendering_Primitive").
struct CounterData {
    const char* mName = nullptr;
    std::uint32_t mCurrent = 0;             // count in this frame so far
    std::array<std::uint32_t, 4> mPasses{}; // count by pass index
    std::uint32_t mLast = 0;                // count in the previous frame
    std::uint32_t mMin = 0x7FFFFFFF, mMax = 0;
    std::uint64_t mSum = 0; // total over all frames, for the average
    std::uint32_t mFrames = 0;

    void Count(std::uint32_t pass)
    {
        ++mCurrent;
        ++mPasses[pass % mPasses.size()];
    }
};

struct Section { // all counters with the same name up to the first '_'
    BFString name;
    bool folded = false;
};

struct Display {
    bool counters = false, timers = false;
    bool maximum = false, average = false; // columns
    std::vector<Section> sections;
};

CounterData& Create(const char* name);          // reuses a counter of the same name; at most 80
const std::vector<CounterData*>& GetCounters(); // sorted by name, those without a section first
void ResetCounterMaxima();
void EndFrame();
const Display& GetDisplay();

} // namespace BFE::Counter
