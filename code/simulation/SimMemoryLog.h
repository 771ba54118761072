#pragma once

#include "common/code/core/BFMemoryLog.h"

#include <string>

// What the memory log tells of the simulation: one line for each step of a method.
inline void LogMemory(const char* method, const char* event)
{
    const std::string name = std::string("OzeSimulationMgr::") + method;
    BFMemoryLog::Write(name, name + ": " + event);
}
