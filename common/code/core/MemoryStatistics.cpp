/*
 * Keeps a record of single allocations and of memory pools, and writes both to the memory log.
 * Allocations are stored by address and also summed up in mAllocatedBytes, so the total needs no
 * walk over them. Pools are only referenced, grouped by name, and asked for their figures when a
 * total or report is wanted. The public methods that use this data hold mLock, so several threads
 * can call them.
 */
#include "common/code/core/MemoryStatistics.h"

#include "common/code/core/BFClassDescriptor.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFMemoryLog.h"

#include <algorithm>
#include <array>
#include <cstdarg>
#include <cstdio>
#include <ostream>

namespace {

// Output beyond 511 characters is cut off. The attribute lets the compiler check the arguments
// against the format.
[[gnu::format(printf, 1, 2)]] void Write(const char* format, ...)
{
    std::array<char, 512> text;
    std::va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(text.data(), text.size(), format, arguments);
    va_end(arguments);
    BFMemoryLog::Get() << text.data();
}

} // namespace

namespace pellmar {

MemoryStatistics& MemoryStatistics::getInstance()
{
    static auto* instance = new MemoryStatistics; // never destroyed: static objects are deleted at exit
    return *instance;
}

void MemoryStatistics::addAllocation(const void* address, std::size_t size, const char* file,
                                     std::uint32_t line)
{
    const std::scoped_lock lock(mLock);
    // Only the pointer to the file name is kept, so it must stay valid until the report, as a
    // string literal does. An address must be removed before it's added again, or its old size
    // stays in the sum.
    mAllocations[address] = {size, file ? file : "", line};
    mAllocatedBytes += size;
}

void MemoryStatistics::removeAllocation(const void* address)
{
    const std::scoped_lock lock(mLock);
    const auto found = mAllocations.find(address);
    // An unknown address is reported and changes nothing, so the sum can't drop below what is
    // recorded.
    if (found == mAllocations.end()) {
        BFErrorRecord("pellmar::MemoryStatistics::removeAllocation", 395)
            << "Attempt to delete naked alloc that is not tracked!\n";
        return;
    }
    mAllocatedBytes -= found->second.size;
    mAllocations.erase(found);
}

void MemoryStatistics::addPool(const BFClassDescriptor& pool, const BFString& group)
{
    const std::scoped_lock lock(mLock);
    mPools.Insert(group, {}); // does nothing for a known group
    // The pool isn't copied. It has to be removed before it's destroyed, because later totals and
    // reports call its methods.
    mPools.FindByName(group)->second.Append(&pool);
}

void MemoryStatistics::removePool(const BFClassDescriptor& pool)
{
    const std::scoped_lock lock(mLock);
    // The caller doesn't name the group, so all of them are searched. A group that becomes empty
    // stays, and report still prints its heading.
    for (auto& [group, pools] : mPools) {
        auto place = std::ranges::find(pools, &pool);
        pools.Remove(place);
    }
}

std::size_t MemoryStatistics::getTotalMemory() const
{
    const std::scoped_lock lock(mLock);
    std::size_t total = mAllocatedBytes;
    for (const auto& [group, pools] : mPools) {
        for (const BFClassDescriptor* pool : pools) {
            total += pool->GetMemory();
        }
    }
    return total;
}

void MemoryStatistics::report() const
{
    if (!BFMemoryLog::IsEnabled()) {
        return;
    }
    const std::scoped_lock lock(mLock);
    // getTotalMemory takes mLock again while it's held here, so the lock must be one that a thread
    // can take repeatedly. 1536 bytes are printed as 1.500Kb.
    Write("Total Memory Used: %.3fKb\n", double(getTotalMemory()) / 1024);
    for (const auto& [group, pools] : mPools) {
        Write("\nSystem : %s\n", group.GetText());
        for (const BFClassDescriptor* pool : pools) {
            Write("\t   FreeList : '%30s', nodeSize=%4zu, nbNodesCreated=%4u, nbFree=%4u, growthFactor=%4u, "
                  "nbBlocks=%3u, mem=%7zub",
                  pool->GetName().c_str(), pool->GetNodeSize(), pool->GetNodesCreated(), pool->GetFree(),
                  pool->GetGrowthFactor(), pool->GetNumBlocks(), pool->GetMemory());
            // Nodes in use count as leaked: 256 created and 250 free gives 6. The figure therefore
            // means a leak only once everything should have been freed.
            if (const std::uint32_t leaked = pool->GetNodesCreated() - pool->GetFree(); leaked > 0) {
                Write(" LEAKED %u nodes", leaked);
            }
            Write("\n");
        }
    }
    if (mAllocatedBytes > 0) {
        Write("!*!* Memory leak! Total Naked Memory Unfreed: %zu bytes\n", mAllocatedBytes);
    }
    for (const auto& [address, allocation] : mAllocations) {
        // Limiting the file name to 127 characters keeps the line within the buffer of Write,
        // including its line break.
        Write("!*!* Memory leak! addr(0x%zx), size=%zu bytes,\t LINE = %3u,\t FILE = '%.127s'\n",
              reinterpret_cast<std::size_t>(address), allocation.size, allocation.line, allocation.file);
    }
    // The report can be the last thing before the program ends, so nothing should be left in the
    // stream's buffer.
    BFMemoryLog::Get().flush();
}

} // namespace pellmar
