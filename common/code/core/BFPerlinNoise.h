#pragma once

#include "common/code/core/BFVector3.h"

#include <array>
#include <cstdint>

// Perlin noise between about -1 and 1: 0 at whole numbers, with one bump or hollow between them. The same on
// every run.
class BFPerlinNoise {
public:
    BFPerlinNoise();
    static const BFPerlinNoise& Get(); // the shared instance

    float PerlinNoise2D(float x, float y) const;
    float PerlinNoise3D(float x, float y, float z) const;

private:
    std::array<std::uint8_t, 256> mOrder; // 0 to 255, shuffled
    std::array<BFVector2, 256> mSlopes2;
    std::array<BFVector3, 256> mSlopes3;
};
