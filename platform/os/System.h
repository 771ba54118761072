#pragma once

#include <cstdint>

std::uint64_t GetUsedVirtualMemory(); // in bytes, for the memory log
