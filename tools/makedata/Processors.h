#pragma once

#include <algorithm>
#include <atomic>
#include <future>
#include <thread>
#include <vector>

// Calls act(i) for each i below the count, on up to 8 threads.
template <class Act> void ForEachAtOnce(int count, const Act& act)
{
    std::atomic<int> next = 0;
    const int threads = int(std::clamp(std::thread::hardware_concurrency(), 1u, 8u));
    std::vector<std::future<void>> parts;
    for (int thread = 0; thread < threads; ++thread) {
        parts.push_back(std::async(std::launch::async, [&] {
            for (int i = next++; i < count; i = next++) {
                act(i);
            }
        }));
    }
    std::ranges::for_each(parts, &std::future<void>::get);
}
