#pragma once

#include <algorithm>
#include <limits>

// A viewport or another part of the screen. An empty one is inside out, ready to grow.
struct BFRect {
    float minX = std::numeric_limits<float>::max(), maxX = -minX;
    float minY = minX, maxY = -minX;

    bool Intersect(const BFRect& other) // false, and unchanged, when they are apart
    {
        if (maxX < other.minX || minX > other.maxX || maxY < other.minY || minY > other.maxY) {
            return false;
        }
        *this = {std::max(minX, other.minX), std::min(maxX, other.maxX), std::max(minY, other.minY),
                 std::min(maxY, other.maxY)};
        return true;
    }
};
