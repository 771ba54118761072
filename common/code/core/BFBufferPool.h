#pragma once

#include "common/code/core/BFCriticalSection.h"
#include "common/code/core/BFRef.h"
#include "common/code/core/BFSharedCount.h"

#include <cstdint>
#include <vector>

// Byte buffers from a single allocation, so that packets never touch the heap during a game. A buffer takes
// as many adjacent blocks as it needs. When buffers or blocks run out, functions return null or false.
class BFBufferPool {
public:
    class Buffer;

    BFBufferPool() = default; // has no buffers until Init
    BFBufferPool(std::uint32_t buffers, std::uint32_t blockSize, std::uint32_t blocks);
    BFBufferPool(const BFBufferPool&) = delete;
    BFBufferPool& operator=(const BFBufferPool&) = delete;

    void Init(std::uint32_t buffers, std::uint32_t blockSize, std::uint32_t blocks); // later calls do nothing
    void Free(); // Init can then be called again

    BFRef<Buffer> AllocateBuffer();                             // writable
    BFRef<Buffer> FindFreeBuffer();                             // not writable yet
    bool FindBlocks(std::uint32_t count, std::uint32_t& first); // takes a run of free blocks

    // Holds the binary payloads of messages and everything queued for other machines.
    static BFBufferPool& GetShared();

private:
    bool TakeBlocks(std::uint32_t first, std::uint32_t count); // false unless all are free
    void ReturnBlocks(std::uint32_t first, std::uint32_t count);

    BFCriticalSection mLock; // the transport's thread uses buffers too
    std::uint32_t mBlockSize = 0;
    std::vector<std::uint8_t> mBytes;
    std::vector<std::uint8_t> mTakenBlocks; // one flag per block
    std::vector<Buffer> mBuffers;
    std::vector<Buffer*> mFreeBuffers;
};

// The creator fills a buffer, then calls ClearLive before sharing it. From then on it is read-only: use Clone
// to change it.
class BFBufferPool::Buffer {
public:
    std::uint8_t* GetData() const { return mPool->mBytes.data() + mFirstBlock * mPool->mBlockSize; }
    std::uint16_t GetLength() const { return mLength; } // the bytes in use
    std::uint32_t GetCapacity() const { return mCapacity; }
    bool IsWritable() const { return mWritable; }

    bool Reserve(std::uint32_t size); // may move the bytes
    void SetLength(std::uint16_t length);
    void ClearLive() { mWritable = false; }
    BFRef<Buffer> Clone(); // writable: itself if there is no other holder, else a copy

    void AddRef() { mHolders.Add(); }
    void Release();
    void DropRef() { Release(); } // for BFRef

private:
    friend class BFBufferPool;

    BFBufferPool* mPool = nullptr;
    std::uint32_t mFirstBlock = 0;
    std::uint32_t mCapacity = 0; // always whole blocks
    std::uint16_t mLength = 0;
    bool mWritable = false;
    BFSharedCount mHolders;
};
