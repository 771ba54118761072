#pragma once

#include "common/code/core/BFVector3.h"

#include <array>
#include <cstdint>
#include <vector>

// Leaves out corners of a fine mesh, always the one that is missed least. Those that stay keep their places.
struct ThinnedCorner {
    static constexpr std::uint8_t kStays = 255;

    BFVector3 position;
    std::uint8_t crease = 0; // other than 0: it only melts into corners of the same crease
    float weight = 1;        // by which it is missed more
};
using TriangleList = std::vector<std::array<int, 3>>;

TriangleList ThinOut(const std::vector<ThinnedCorner>& corners, TriangleList faces, std::size_t most);
