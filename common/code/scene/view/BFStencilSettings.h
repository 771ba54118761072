#pragma once

#include <cstdint>

// Stencil buffer settings. Comparisons are 0 never, 1 less, 2 equal, 3 less or equal, 4 greater, 5 not equal,
// 6 greater or equal, 7 always; operations begin with 0 keep, 1 zero, 2 replace.
struct BFStencilSettings {
    bool enabled = false;
    std::uint32_t compare = 7;
    std::uint32_t reference = 0;
    std::uint32_t readMask = ~0u, writeMask = ~0u;
    std::uint32_t onFail = 0, onPass = 0, onDepthFail = 0;
};
