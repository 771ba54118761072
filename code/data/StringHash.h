#pragma once

#include <cstdint>
#include <string_view>

// Hashes of texts and file contents, under the names by which they are known; the usual one comes first.
std::uint32_t BFStringHash(std::string_view text);
std::uint32_t HashELF(std::string_view text);
std::uint32_t HashAP(std::string_view text);
std::uint32_t HashSDBM(std::string_view text);
std::uint32_t HashDJB(std::string_view text);
std::uint32_t HashOneAtATime(std::string_view text);
