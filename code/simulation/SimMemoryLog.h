#pragma once

#include "common/code/core/BFMemoryLog.h"

#include <string>

// Writes one step of an OzeSimulationMgr method to the memory log.
inline void LogMemory(const char* method, const char* event)
{
    const std::string name = std::string("OzeSimulationMgr::") + method;
    BFMemoryLog::Write(name, name + ": " + event);
}
