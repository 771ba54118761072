#pragma once

#include <algorithm>
#include <limits>

// A viewport or another part of the screen. It is inverted by default, so that Add can extend it.
struct BFRect {
    float minX = std::numeric_limits<float>::max(), maxX = -minX;
    float minY = minX, maxY = -minX;

    void Add(const BFRect& other)
    {
        minX = std::min(minX, other.minX), maxX = std::max(maxX, other.maxX);
        minY = std::min(minY, other.minY), maxY = std::max(maxY, other.maxY);
    }
    bool Contains(const BFRect& other) const
    {
        return minX <= other.minX && maxX >= other.maxX && minY <= other.minY && maxY >= other.maxY;
    }
    bool Intersect(const BFRect& other) // false and unchanged if they don't overlap
    {
        if (maxX < other.minX || minX > other.maxX || maxY < other.minY || minY > other.maxY) {
            return false;
        }
        *this = {std::max(minX, other.minX), std::min(maxX, other.maxX), std::max(minY, other.minY),
                 std::min(maxY, other.maxY)};
        return true;
    }
};
