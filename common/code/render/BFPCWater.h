#pragma once

#include "common/code/core/BFColor.h"
#include "common/code/core/BFVector2.h"

#include <array>
#include <cstdint>
#include <span>

// The waves, ripples and colours of open water.
struct BFPCWater {
    // Reads the extra bytes of a material; missing values keep their defaults.
    static BFPCWater Parse(std::span<const std::uint8_t> bytes);
    static bool IsSimple();                // a console command disables reflections
    static const BFPCWater* GetOverride(); // console settings for all water; null if disabled

    BFVector2 drift{}; // movement of the ripples
    float fresnelBias = 0.1f, fresnelExponent = 4;
    float waveHeight = 0.45f, waveFrequency = 0.216f;
    BFColor deep = {0, 0, 0, 1}, shallow;
    float rippleScale = 0.2f;
    float direction = 0;     // wave direction in degrees
    float reflectivity = -1; // negative: the material's value

    std::array<BFVector2, 2> GetWaveDirections() const;
    inline static float sTime = 0; // in seconds; the display updates it every frame
};
