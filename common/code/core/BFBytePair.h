#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

// Byte pair encoding for short texts: byte values that don't occur replace the most frequent pairs.
std::vector<std::uint8_t> BytePairCompress(std::span<const std::uint8_t> input);

// Returns the number of bytes written. Stops when the output is full or the input is damaged.
std::size_t BytePairExpand(std::span<const std::uint8_t> input, std::span<std::uint8_t> output);
