#pragma once

#include <atomic>
#include <mutex>
#include <thread>

// A recursive lock. Leaving it from a thread that doesn't own it does nothing.
class BFCriticalSection {
public:
    void Enter();
    void Leave();

    void lock() { Enter(); } // for std::scoped_lock
    void unlock() { Leave(); }

private:
    std::mutex mMutex;
    std::atomic<std::thread::id> mOwner; // safe to read without the lock: only the owner can find its own id
    int mCount = 0;
};
