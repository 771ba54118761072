#pragma once

#include <cstdint>

constexpr std::uint16_t kGamePort = 2346; // default UDP port of a game
