#pragma once

#include <atomic>
#include <sys/single_threaded.h>

// A lock for a few instructions at a time, where even an uncontended mutex would cost more than the work it
// guards. Never start a thread while holding it: a process with one thread skips the locking.
class BFSpinLock {
public:
    void lock()
    {
        if (!__libc_single_threaded && mBusy.exchange(true, std::memory_order_acquire)) {
            Wait();
        }
    }
    void unlock() { mBusy.store(false, std::memory_order_release); }

private:
    void Wait();

    std::atomic<bool> mBusy = false;
};
