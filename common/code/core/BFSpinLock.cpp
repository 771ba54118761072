#include "common/code/core/BFSpinLock.h"

#include <thread>

void BFSpinLock::Wait()
{
    do {
        std::this_thread::yield();
    } while (mBusy.exchange(true, std::memory_order_acquire));
}
