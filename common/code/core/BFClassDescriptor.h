#pragma once

#include <cstddef>
#include <cstdint>
#include <string>

// A pool in the memory report, listed under its group for as long as it exists.
class BFClassDescriptor {
public:
    BFClassDescriptor(std::uint32_t growthFactor, std::string name, const std::string& group);
    virtual ~BFClassDescriptor();
    BFClassDescriptor(const BFClassDescriptor&) = delete;
    BFClassDescriptor& operator=(const BFClassDescriptor&) = delete;

    virtual std::uint32_t GetNumBlocks() const = 0;
    virtual std::size_t GetNodeSize() const = 0;
    virtual void Shrink() = 0; // frees chunks that are wholly unused

    const std::string& GetName() const { return mName; }
    std::uint32_t GetGrowthFactor() const { return mGrowthFactor; } // objects added when none is free
    std::uint32_t GetNodesCreated() const { return mNodesCreated; }
    std::uint32_t GetFree() const { return mFree; }
    std::size_t GetMemory() const { return mMemory; }

protected:
    std::uint32_t mNodesCreated = 0;
    std::uint32_t mFree = 0;
    std::size_t mMemory = 0; // in bytes

private:
    std::uint32_t mGrowthFactor;
    std::string mName;
};
