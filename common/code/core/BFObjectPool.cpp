/*
 * Hands out pieces of memory of one size, cut from larger chunks. Get takes the last entry of the
 * free list and grows the pool if there is none, Release puts a piece back at the end, and Shrink
 * drops later chunks whose pieces are all free. All three hold mLock, since chunks, free list and
 * counters must agree.
 */
#include "common/code/core/BFObjectPool.h"

#include <algorithm>
#include <functional>
#include <mutex>

namespace {

// The overhead of a pool and of each chunk, as the memory report counts it: with 4-byte pointers.
constexpr std::size_t kPoolRecordSize = 36;
constexpr std::size_t kChunkRecordSize = 12;

} // namespace

BFObjectPool::BFObjectPool(std::uint32_t growthFactor, const std::string& name, const std::string& group,
                           std::uint32_t firstGrowth, std::size_t nodeSize)
    : BFClassDescriptor(growthFactor, name, group), mNodeSize(nodeSize)
{
    mMemory = kPoolRecordSize;
    Grow(firstGrowth);
}

void* BFObjectPool::Get()
{
    const std::scoped_lock lock(mLock);
    if (mFreeObjects.empty()) {
        Grow(GetGrowthFactor());
    }
    std::byte* object = mFreeObjects.back();
    mFreeObjects.pop_back();
    --mFree;
    return object;
}

// The object must come from Get of this pool; null is ignored.
void BFObjectPool::Release(void* object)
{
    if (object) {
        const std::scoped_lock lock(mLock);
        mFreeObjects.push_back(static_cast<std::byte*>(object));
        ++mFree;
    }
}

// Callers other than the constructor hold mLock. For 4 nodes of 16 bytes, mMemory rises by 4 * 16
// + 12 = 76.
void BFObjectPool::Grow(std::uint32_t count)
{
    mChunks.push_back(std::make_unique<std::byte[]>(count * mNodeSize));
    for (std::uint32_t i = 0; i < count; ++i) {
        mFreeObjects.push_back(mChunks.back().get() + i * mNodeSize);
    }
    mFree += count;
    mNodesCreated += count;
    mMemory += count * mNodeSize + kChunkRecordSize;
}

void BFObjectPool::Shrink()
{
    const std::scoped_lock lock(mLock);
    const std::size_t chunkSize = GetGrowthFactor() * mNodeSize;
    // Going backwards keeps the indices still to come valid after an erase.
    for (std::size_t i = mChunks.size(); i-- > 1;) { // the first chunk stays, whatever its size
        const std::byte* start = mChunks[i].get();
        const auto isInside = [start, chunkSize](const std::byte* object) {
            // These function objects can order pointers into different chunks, which the plain
            // operators don't guarantee.
            return std::greater_equal<>()(object, start) && std::less<>()(object, start + chunkSize);
        };
        // Chunks after the first hold GetGrowthFactor() nodes, so this many free ones mean that
        // none is in use.
        if (std::ranges::count_if(mFreeObjects, isInside) == GetGrowthFactor()) {
            std::erase_if(mFreeObjects, isInside);
            mChunks.erase(mChunks.begin() + std::ptrdiff_t(i));
            mFree -= GetGrowthFactor();
            mNodesCreated -= GetGrowthFactor();
            mMemory -= chunkSize + kChunkRecordSize;
        }
    }
}
