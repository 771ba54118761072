#pragma once

#include "common/code/core/BFVector3.h"

#include <array>
#include <cstdint>
#include <vector>

// Simplifies a fine mesh by removing the corners that matter least. The others keep their places.
struct ThinnedCorner {
    static constexpr std::uint8_t kStays = 255;

    BFVector3 position;
    std::uint8_t crease = 0; // unless 0, merges only with corners of the same crease
    float weight = 1;        // importance
};
using TriangleList = std::vector<std::array<int, 3>>;

TriangleList ThinOut(const std::vector<ThinnedCorner>& corners, TriangleList faces, std::size_t most);
