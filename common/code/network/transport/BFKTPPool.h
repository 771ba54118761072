#pragma once

#include "common/code/core/BFMemoryPool.h"

struct BFKTPPoolSettings {
    std::uint32_t chunkSize;
    bool grows;
    const char* name;
};

// A memory pool of the transport. Take returns null if the pool is empty and may not grow.
template <class T> class BFKTPPool {
public:
    explicit BFKTPPool(const BFKTPPoolSettings& settings)
        : mSettings(settings), mPool(settings.chunkSize, 1, 1, settings.name), mFree(settings.chunkSize)
    {
    }
    T* Take()
    {
        if (mFree == 0) {
            if (!mSettings.grows) {
                return nullptr;
            }
            mFree = mSettings.chunkSize;
        }
        --mFree;
        return mPool.Allocate();
    }
    void Return(T* item)
    {
        mPool.Free(item);
        ++mFree;
    }

private:
    BFKTPPoolSettings mSettings;
    BFMemoryPool<T> mPool;
    std::uint32_t mFree;
};
