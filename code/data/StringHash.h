#pragma once

#include <cstdint>
#include <string_view>

// Hash functions for texts and file contents, under their usual names. The first is the default choice.
std::uint32_t BFStringHash(std::string_view text);
std::uint32_t HashELF(std::string_view text);
std::uint32_t HashAP(std::string_view text);
std::uint32_t HashSDBM(std::string_view text);
std::uint32_t HashDJB(std::string_view text);
std::uint32_t HashOneAtATime(std::string_view text);
