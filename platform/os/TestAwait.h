#pragma once

#include <chrono>
#include <thread>

// For tests that depend on threads, sockets or other programs, on a machine that may be very busy.

constexpr int kLongestAwait = 100000; // in ms; only reached when a test fails

template <class Test> bool Await(const Test& isSo) // polls until the condition is true
{
    const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(kLongestAwait);
    while (!isSo()) {
        if (std::chrono::steady_clock::now() > end) {
            return false;
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return true;
}
