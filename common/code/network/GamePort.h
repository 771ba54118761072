#pragma once

#include <cstdint>

constexpr std::uint16_t kGamePort = 2346; // where games are reached unless they say otherwise
