#include "platform/os/System.h"

#include <fstream>
#include <unistd.h>

std::uint64_t GetUsedVirtualMemory()
{
    std::uint64_t pages = 0;
    std::ifstream("/proc/self/statm") >> pages;
    return pages * std::uint64_t(sysconf(_SC_PAGESIZE));
}
