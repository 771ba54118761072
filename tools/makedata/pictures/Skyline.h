#pragma once

#include <cstdint>
#include <vector>

// A view over an old industrial quarter at dawn: what stands there is chance, told by the seed. It has no
// colours, only how light each point is, from 0 to 1. The light of the day gives them; see Backgrounds.cpp.
struct Skyline {
    static constexpr int kWidth = 2048, kHeight = 1024; // powers of two, or textures lose detail

    std::vector<std::uint8_t> Paint() const; // row by row from the top

    int seed = 0;
    float sun = 0.7f;    // where it will rise, as a part of the width
    float clouds = 0.5f; // 0 to 1
};
