/*
 * Declares a pool that owns its memory in chunks and lists the free pieces, with one lock for Get,
 * Release and Shrink.
 */
#pragma once

#include "common/code/core/BFClassDescriptor.h"
#include "common/code/core/BFSpinLock.h"

#include <memory>
#include <vector>

// Memory for the objects of one class. The memory released last is reused first.
class BFObjectPool final : public BFClassDescriptor {
public:
    BFObjectPool(std::uint32_t growthFactor, const std::string& name, const std::string& group,
                 std::uint32_t firstGrowth, std::size_t nodeSize);

    void* Get();
    void Release(void* object);

    std::uint32_t GetNumBlocks() const override { return std::uint32_t(mChunks.size()); }
    std::size_t GetNodeSize() const override { return mNodeSize; }
    void Shrink() override;

private:
    using Chunk = std::unique_ptr<std::byte[]>;
    // Takes no lock itself.
    void Grow(std::uint32_t count);

    BFSpinLock mLock;
    std::size_t mNodeSize;
    std::vector<Chunk> mChunks;
    // Used as a stack: Get takes from the back and Release adds there.
    std::vector<std::byte*> mFreeObjects;
};
