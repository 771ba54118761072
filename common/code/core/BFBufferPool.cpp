/*
 * Hands out reference-counted buffers whose bytes lie in one array, divided into blocks of equal
 * size. A buffer starts without blocks, gets them through Reserve and gives them back, along with
 * itself, when its last holder releases it. The pool's lock guards the block flags and the free
 * list, but not a buffer's contents or its writable flag.
 */
#include "common/code/core/BFBufferPool.h"

#include <algorithm>
#include <cassert>

BFBufferPool::BFBufferPool(std::uint32_t buffers, std::uint32_t blockSize, std::uint32_t blocks)
{
    Init(buffers, blockSize, blocks);
}

void BFBufferPool::Init(std::uint32_t buffers, std::uint32_t blockSize, std::uint32_t blocks)
{
    const std::scoped_lock lock(mLock);
    if (!mBuffers.empty()) {
        return;
    }
    mBlockSize = blockSize;
    mBytes.resize(std::size_t(blockSize) * blocks);
    mTakenBlocks.resize(blocks);
    // The vector gets its full size before pointers into it are taken. It mustn't grow afterwards,
    // or the free list and the holders would point to old memory.
    mBuffers = std::vector<Buffer>(buffers);
    for (Buffer& buffer : mBuffers) {
        buffer.mPool = this;
        mFreeBuffers.push_back(&buffer);
    }
}

// No buffer may still be held at this point: the holders' pointers would outlive the buffers.
void BFBufferPool::Free()
{
    const std::scoped_lock lock(mLock);
    mFreeBuffers.clear();
    mBuffers.clear();
    mTakenBlocks.clear();
    mBytes.clear();
}

BFBufferPool& BFBufferPool::GetShared()
{
    // 4 MB hold what is sent at a mission start, while the other machines load and read nothing. Never
    // destroyed: messages in static objects may hold buffers until the program ends.
    static auto* pool = new BFBufferPool(8192, 64, 65536);
    return *pool;
}

BFRef<BFBufferPool::Buffer> BFBufferPool::FindFreeBuffer()
{
    const std::scoped_lock lock(mLock);
    if (mFreeBuffers.empty()) {
        return {};
    }
    Buffer* buffer = mFreeBuffers.back();
    mFreeBuffers.pop_back();
    return BFRef<Buffer>::Take(buffer);
}

BFRef<BFBufferPool::Buffer> BFBufferPool::AllocateBuffer()
{
    BFRef<Buffer> buffer = FindFreeBuffer();
    if (buffer) {
        // Needs no lock: the buffer has left the free list, so nobody else can reach it yet.
        buffer->mWritable = true;
    }
    return buffer;
}

// Reserve calls this with mLock held, so the lock must let the same thread enter twice.
bool BFBufferPool::FindBlocks(std::uint32_t count, std::uint32_t& first)
{
    const std::scoped_lock lock(mLock);
    // Runs aligned to their length come first: they cause less fragmentation.
    for (const std::uint32_t step : {std::max(count, 1u), 1u}) {
        for (first = 0; first + count < mTakenBlocks.size(); first += step) {
            if (TakeBlocks(first, count)) {
                return true;
            }
        }
    }
    return false;
}

// Takes the whole run or nothing. The caller must hold mLock, as for ReturnBlocks.
bool BFBufferPool::TakeBlocks(std::uint32_t first, std::uint32_t count)
{
    if (first + count > mTakenBlocks.size()) {
        return false;
    }
    const auto run = mTakenBlocks.begin() + first;
    if (std::find(run, run + count, 1) != run + count) {
        return false;
    }
    std::fill_n(run, count, std::uint8_t(1));
    return true;
}

void BFBufferPool::ReturnBlocks(std::uint32_t first, std::uint32_t count)
{
    std::fill_n(mTakenBlocks.begin() + first, count, std::uint8_t(0));
}

bool BFBufferPool::Buffer::Reserve(std::uint32_t size)
{
    if (!mWritable || size <= mCapacity) {
        return mWritable;
    }
    // Tries to extend the run in place first, and moves to a new run only if the following blocks
    // are taken. On failure the buffer stays as it was.
    const std::scoped_lock lock(mPool->mLock);
    const std::uint32_t held = mCapacity / mPool->mBlockSize;
    // Rounds up: 100 bytes in blocks of 64 need 99 / 64 + 1 = 2. The size is above the capacity
    // here, so it is at least 1.
    const std::uint32_t needed = (size - 1) / mPool->mBlockSize + 1;
    if (!mPool->TakeBlocks(mFirstBlock + held, needed - held)) {
        std::uint32_t first = 0;
        if (!mPool->FindBlocks(needed, first)) {
            return false;
        }
        // The old blocks stay taken until the copy is done, so the runs can't overlap. The whole
        // capacity is copied because bytes may have been written before SetLength. Pointers from
        // an earlier GetData are stale after this.
        std::copy_n(GetData(), mCapacity, mPool->mBytes.begin() + first * mPool->mBlockSize);
        mPool->ReturnBlocks(mFirstBlock, held);
        mFirstBlock = first;
    }
    mCapacity = needed * mPool->mBlockSize;
    return true;
}

void BFBufferPool::Buffer::SetLength(std::uint16_t length)
{
    if (mWritable) {
        assert(length <= mCapacity);
        mLength = length;
    }
}

BFRef<BFBufferPool::Buffer> BFBufferPool::Buffer::Clone()
{
    // A sole holder gets the same buffer back, writable again even after ClearLive.
    if (!mHolders.IsShared()) {
        mWritable = true;
        return this;
    }
    BFRef<Buffer> copy = mPool->AllocateBuffer();
    if (!copy || !copy->Reserve(mCapacity)) {
        return {};
    }
    std::copy_n(GetData(), mCapacity, copy->GetData());
    copy->mLength = mLength;
    return copy;
}

void BFBufferPool::Buffer::Release()
{
    if (mHolders.Drop()) {
        const std::scoped_lock lock(mPool->mLock);
        mPool->ReturnBlocks(mFirstBlock, mCapacity / mPool->mBlockSize);
        // The next user's Reserve relies on these zeros: a capacity left over would give it blocks
        // that may belong to another buffer by then.
        mFirstBlock = 0;
        mCapacity = 0;
        mLength = 0;
        mWritable = false;
        mPool->mFreeBuffers.push_back(this);
    }
}
