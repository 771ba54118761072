#pragma once

#include <chrono>
#include <thread>

// For tests that depend on threads, sockets or other programs, on a machine that may be very busy.

constexpr int kLongestAwait = 100000; // in ms; only a fault takes longer

template <class Test> bool Await(const Test& isSo) // asks again and again until it is so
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
