#pragma once

#include <cstdint>
#include <vector>

// A random view over an old industrial quarter at dawn, chosen by the seed. It has no colours, only the
// brightness of each pixel; palettes for different times of day add them, see Backgrounds.cpp.
struct Skyline {
    static constexpr int kWidth = 2048, kHeight = 1024; // powers of two, or textures lose detail

    std::vector<std::uint8_t> Paint() const; // row by row from the top

    int seed = 0;
    float sun = 0.7f;    // where it will rise, as a fraction of the width
    float clouds = 0.5f; // 0 to 1
};
