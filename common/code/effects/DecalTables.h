#pragma once

#include "common/code/core/BFVector2.h"

#include <cstdint>
#include <span>

// The marks that bullets and explosions leave on surface materials.
struct HoleVariant { // a cell of the texture that holds all holes
    int weight;      // out of 100
    BFVector2 origin;
    float sizes[2];
};
inline constexpr BFVector2 kHoleCell = {0.25f, 0.5f};

std::span<const HoleVariant> GetHoleVariants(std::uint32_t material);
bool TakesHoles(std::uint32_t material);
bool TakesMarks(std::uint32_t material);
