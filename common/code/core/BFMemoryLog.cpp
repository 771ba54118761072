#include "common/code/core/BFMemoryLog.h"

#include "platform/os/System.h"

#include <fstream>
#include <string>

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

void BFMemoryLog::Write(std::string_view writer, std::string_view event)
{
    if (gEnabled) {
        Get() << writer << ':' << event << " = " << GetUsedVirtualMemory() << std::endl;
    }
}

void BFMemoryLog::WriteGrowth(std::string_view pool, std::string_view name, std::size_t chunks,
                              std::size_t bytes)
{
    Write(pool, "BFMemoryPool::ExtendPool " + std::string(name) + " to " + std::to_string(chunks) + " at " +
                    std::to_string(bytes) + " total bytes");
}

void BFMemoryLog::WriteCreation(std::string_view pool, std::size_t bytes)
{
    Write(pool, "BF_STRING_MEMORY_POOL_NAME: created at " + std::to_string(bytes) + " total bytes");
}
