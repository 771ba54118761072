#pragma once

#include <chrono>

inline double JVSeconds() // of a clock that nobody sets
{
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

// Repeats a step until it finds nothing more to do, or the time is over. It is done once in any case.
template <class Step> void JVRepeatFor(int milliseconds, Step&& step)
{
    const double end = JVSeconds() + milliseconds / 1000.0;
    while (step() && JVSeconds() < end) {
    }
}
