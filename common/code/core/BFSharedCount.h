#pragma once

#include <atomic>
#include <cstdint>
#include <sys/single_threaded.h>

// A reference count for objects shared between threads. While the process has only one thread, it uses plain
// arithmetic: an atomic instruction costs more than everything else in copying a string.
class BFSharedCount {
public:
    void Add()
    {
        if (__libc_single_threaded) {
            mCount.store(mCount.load(std::memory_order_relaxed) + 1, std::memory_order_relaxed);
        } else {
            mCount.fetch_add(1, std::memory_order_relaxed);
        }
    }

    bool Drop() // true for the last holder; the count is then 1 again, ready for reuse
    {
        const std::uint32_t count = mCount.load(std::memory_order_acquire);
        if (count == 1) {
            return true; // no other holder is left to change it
        }
        if (__libc_single_threaded) {
            mCount.store(count - 1, std::memory_order_relaxed);
            return false;
        }
        if (mCount.fetch_sub(1, std::memory_order_acq_rel) != 1) {
            return false;
        }
        mCount.store(1, std::memory_order_relaxed);
        return true;
    }

    bool IsShared() const { return mCount.load(std::memory_order_acquire) > 1; }

private:
    std::atomic<std::uint32_t> mCount = 1;
};
