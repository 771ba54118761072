#pragma once

#include <array>
#include <cstdint>

// How something glows. What glows alike is drawn together.
struct BFBatchKey {
    std::uint32_t colour = 0; // ARGB
    float strength = 0;
    std::array<std::uint8_t, 3> bytes{}; // 0, does it glow at all, and how far

    bool IsOn() const { return bytes[1] != 0; }
};
