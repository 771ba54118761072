#pragma once

#include <atomic>
#include <mutex>
#include <thread>

// A lock that its owner may enter again. Leaving it from a thread that does not own it does nothing.
class BFCriticalSection {
public:
    void Enter();
    void Leave();

    void lock() { Enter(); } // for std::scoped_lock
    void unlock() { Leave(); }

private:
    std::mutex mMutex;
    std::atomic<std::thread::id> mOwner; // only the owner can find itself here, so it needs no lock to look
    int mCount = 0;
};
