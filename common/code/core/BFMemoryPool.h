#pragma once

#include "common/code/core/BFMemoryLog.h"
#include "common/code/core/BFSpinLock.h"
#include "common/code/core/BFTypeText.h"

#include <cstdint>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

// Objects of one type, allocated in chunks and handed out one by one. A returned object keeps its contents
// and is the next one handed out. Chunks are freed only with the pool.
template <class T> class BFMemoryPool {
public:
    BFMemoryPool(std::uint32_t chunkSize, std::uint32_t initialChunks, std::uint32_t extendBy,
                 std::string name)
        : mChunkSize(chunkSize), mExtendBy(extendBy), mName(name.substr(0, 63))
    {
        ExtendPool(initialChunks);
        // Ascending order makes objects that are used together neighbours in memory.
        mFree.clear();
        for (std::size_t chunk = mChunks.size(); chunk-- > 0;) {
            for (std::uint32_t i = mChunkSize; i-- > 0;) {
                mFree.push_back(&mChunks[chunk][i]);
            }
        }
    }

    T* Allocate()
    {
        const std::scoped_lock lock(mLock);
        if (mFree.empty()) {
            ExtendPool(mExtendBy);
        }
        T* item = mFree.back();
        mFree.pop_back();
        return item;
    }

    void Free(T* item)
    {
        const std::scoped_lock lock(mLock);
        mFree.push_back(item); // never reallocates: the list has room for every object
    }

    std::size_t GetChunkCount() const { return mChunks.size(); }

private:
    void ExtendPool(std::uint32_t chunks)
    {
        mFree.reserve((mChunks.size() + chunks) * mChunkSize);
        for (std::uint32_t i = 0; i < chunks; ++i) {
            mChunks.push_back(std::make_unique<T[]>(mChunkSize));
            for (std::uint32_t k = 0; k < mChunkSize; ++k) {
                mFree.push_back(&mChunks.back()[k]);
            }
        }
        if (BFMemoryLog::IsEnabled()) {
            BFMemoryLog::WriteGrowth("BFMemoryPool<" + BFTypeText(typeid(T)) + ">::ExtendPool", mName,
                                     mChunks.size(), mChunks.size() * mChunkSize * kBFElementSize<T>);
        }
    }

    BFSpinLock mLock;
    std::uint32_t mChunkSize;
    std::uint32_t mExtendBy;
    std::string mName;
    std::vector<std::unique_ptr<T[]>> mChunks;
    std::vector<T*> mFree;
};
