#pragma once

#include "common/code/core/BFColor.h"
#include "common/code/core/BFVector2.h"

#include <array>
#include <cstdint>
#include <span>

// How open water moves and shines.
struct BFPCWater {
    // From the extra bytes of a material; what they are too short for keeps its default.
    static BFPCWater Parse(std::span<const std::uint8_t> bytes);
    static bool IsSimple();                // the console wants it without reflections
    static const BFPCWater* GetOverride(); // the console's, while it wants all water to look alike; else null

    BFVector2 drift{}; // of the ripples
    float fresnelBias = 0.1f, fresnelExponent = 4;
    float waveHeight = 0.45f, waveFrequency = 0.216f;
    BFColor deep = {0, 0, 0, 1}, shallow;
    float rippleScale = 0.2f;
    float direction = 0;     // of the waves, degrees
    float reflectivity = -1; // below 0: that of the material

    std::array<BFVector2, 2> GetWaveDirections() const;
    inline static float sTime = 0; // seconds; the display sets it for each frame
};
