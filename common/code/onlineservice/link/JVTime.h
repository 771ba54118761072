#pragma once

#include <chrono>

inline double JVSeconds() // reads a monotonic clock
{
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

// Repeats a step until it returns false or the time is over, but runs it at least once.
template <class Step> void JVRepeatFor(int milliseconds, Step&& step)
{
    const double end = JVSeconds() + milliseconds / 1000.0;
    while (step() && JVSeconds() < end) {
    }
}
