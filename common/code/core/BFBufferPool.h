#pragma once

#include "common/code/core/BFCriticalSection.h"
#include "common/code/core/BFRef.h"
#include "common/code/core/BFSharedCount.h"

#include <cstdint>
#include <vector>

// Byte buffers cut from one block of memory, so that packets never touch the heap while a game runs. A buffer
// takes as many neighbouring blocks as it needs. Running out of buffers or blocks is answered with null or
// false.
class BFBufferPool {
public:
    class Buffer;

    BFBufferPool() = default; // without any buffers until Init
    BFBufferPool(std::uint32_t buffers, std::uint32_t blockSize, std::uint32_t blocks);
    BFBufferPool(const BFBufferPool&) = delete;
    BFBufferPool& operator=(const BFBufferPool&) = delete;

    void Init(std::uint32_t buffers, std::uint32_t blockSize, std::uint32_t blocks); // the first call counts
    void Free();                                                                     // back to no buffers

    BFRef<Buffer> AllocateBuffer();                             // to be written
    BFRef<Buffer> FindFreeBuffer();                             // not writable yet
    bool FindBlocks(std::uint32_t count, std::uint32_t& first); // takes a run of free blocks

    // The pool behind the binary payloads of messages and all that waits to be sent to other machines.
    static BFBufferPool& GetShared();

private:
    bool TakeBlocks(std::uint32_t first, std::uint32_t count); // false unless all are free
    void ReturnBlocks(std::uint32_t first, std::uint32_t count);

    BFCriticalSection mLock; // the transport's thread takes and drops buffers too
    std::uint32_t mBlockSize = 0;
    std::vector<std::uint8_t> mBytes;
    std::vector<std::uint8_t> mTakenBlocks; // a flag a block
    std::vector<Buffer> mBuffers;
    std::vector<Buffer*> mFreeBuffers;
};

// Written by its first holder, who then hands it on with ClearLive. Who wants to change it later takes a
// Clone.
class BFBufferPool::Buffer {
public:
    std::uint8_t* GetData() const { return mPool->mBytes.data() + mFirstBlock * mPool->mBlockSize; }
    std::uint16_t GetLength() const { return mLength; } // the bytes in use
    std::uint32_t GetCapacity() const { return mCapacity; }
    bool IsWritable() const { return mWritable; }

    bool Reserve(std::uint32_t size); // may move the bytes
    void SetLength(std::uint16_t length);
    void ClearLive() { mWritable = false; }
    BFRef<Buffer> Clone(); // writable: itself when nobody else holds it, else a copy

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
