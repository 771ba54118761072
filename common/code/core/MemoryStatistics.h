#pragma once

#include "common/code/core/BFMap.h"
#include "common/code/core/BFPointerList.h"
#include "common/code/core/BFString.h"

#include <cstddef>
#include <cstdint>
#include <map>
#include <mutex>

class BFClassDescriptor;

namespace pellmar {

// Tracks the program's memory: class pools by group, and objects allocated one by one.
class MemoryStatistics {
public:
    static MemoryStatistics& getInstance();

    void addAllocation(const void* address, std::size_t size, const char* file, std::uint32_t line);
    void removeAllocation(const void* address);
    void addPool(const BFClassDescriptor& pool, const BFString& group);
    void removePool(const BFClassDescriptor& pool);

    std::size_t getTotalMemory() const; // in bytes
    void report() const;                // writes to the memory log, if enabled; leaks come last

private:
    struct Allocation {
        std::size_t size;
        const char* file; // a string literal, never freed
        std::uint32_t line;
    };

    mutable std::recursive_mutex mLock;
    BFMap<BFString, BFPointerList<const BFClassDescriptor>> mPools;
    std::map<const void*, Allocation> mAllocations;
    std::size_t mAllocatedBytes = 0;
};

} // namespace pellmar
