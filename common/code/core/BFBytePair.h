#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <vector>

// Byte pair encoding for short texts: bytes that do not occur stand for the most frequent pairs.
std::vector<std::uint8_t> BytePairCompress(std::span<const std::uint8_t> input);

// Answers how many bytes it wrote. Stops when the output is full, and where the input is damaged.
std::size_t BytePairExpand(std::span<const std::uint8_t> input, std::span<std::uint8_t> output);
