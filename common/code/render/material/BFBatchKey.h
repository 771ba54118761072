#pragma once

#include <array>
#include <cstdint>

// Describes a glow. Geometry with the same glow is drawn together.
struct BFBatchKey {
    std::uint32_t colour = 0; // ARGB
    float strength = 0;
    std::array<std::uint8_t, 3> bytes{}; // 1 for fade groups; blur profile (0: no glow); number of blur taps

    bool IsOn() const { return bytes[1] != 0; }
};
