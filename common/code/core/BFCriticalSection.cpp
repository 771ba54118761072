#include "common/code/core/BFCriticalSection.h"

void BFCriticalSection::Enter()
{
    const std::thread::id self = std::this_thread::get_id();
    if (mOwner.load(std::memory_order_relaxed) != self) {
        mMutex.lock();
        mOwner.store(self, std::memory_order_relaxed);
    }
    ++mCount;
}

void BFCriticalSection::Leave()
{
    if (mOwner.load(std::memory_order_relaxed) != std::this_thread::get_id()) {
        return;
    }
    if (--mCount == 0) {
        mOwner.store({}, std::memory_order_relaxed);
        mMutex.unlock();
    }
}
