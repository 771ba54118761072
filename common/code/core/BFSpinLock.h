#pragma once

#include <atomic>
#include <thread>

// For a few instructions at a time, where even an uncontended mutex would cost more than the work it guards.
class BFSpinLock {
public:
    void lock()
    {
        while (mBusy.exchange(true, std::memory_order_acquire)) {
            std::this_thread::yield();
        }
    }
    void unlock() { mBusy.store(false, std::memory_order_release); }

private:
    std::atomic<bool> mBusy = false;
};
