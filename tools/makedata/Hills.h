#pragma once

#include <algorithm>
#include <cmath>

inline float GetStep(float from, float to, float value) // smoothstep from 0 to 1
{
    const float t = std::clamp((value - from) / (to - from), 0.0f, 1.0f);
    return t * t * (3 - 2 * t);
}

// Value noise: interpolates height(column, row) smoothly between whole coordinates.
template <class Height> float GetHills(float x, float y, Height height)
{
    const int left = int(std::floor(x)), top = int(std::floor(y));
    const float u = GetStep(0, 1, x - float(left)), v = GetStep(0, 1, y - float(top));
    return std::lerp(std::lerp(height(left, top), height(left + 1, top), u),
                     std::lerp(height(left, top + 1), height(left + 1, top + 1), u), v);
}
