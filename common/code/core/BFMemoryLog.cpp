#include "common/code/core/BFMemoryLog.h"

#include "platform/os/System.h"

#include <fstream>

namespace {

bool gEnabled = false;

} // namespace

void BFMemoryLog::SetEnabled(bool enabled)
{
    gEnabled = enabled;
}

bool BFMemoryLog::IsEnabled()
{
    return gEnabled;
}

std::ostream& BFMemoryLog::Get()
{
    static std::ofstream file("memory.log", std::ios::trunc);
    return file;
}

void BFMemoryLog::WriteGrowth(std::string_view pool, std::string_view name, std::size_t chunks,
                              std::size_t bytes)
{
    Get() << pool << ":BFMemoryPool::ExtendPool " << name << " to " << chunks << " at " << bytes
          << " total bytes = " << GetUsedVirtualMemory() << std::endl;
}

void BFMemoryLog::WriteCreation(std::string_view pool, std::size_t bytes)
{
    Get() << pool << ":BF_STRING_MEMORY_POOL_NAME: created at " << bytes
          << " total bytes = " << GetUsedVirtualMemory() << std::endl;
}
