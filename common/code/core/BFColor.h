#pragma once

#include <algorithm>
#include <cstdint>

// Light: each component from 0 to 1, or above while contributions add up.
struct BFColor {
    float red = 1, green = 1, blue = 1, alpha = 1;

    void SetFromARGB(std::uint32_t argb)
    {
        const auto part = [argb](int shift) { return float(argb >> shift & 0xFF) / 255; };
        *this = {part(16), part(8), part(0), part(24)};
    }

    BFColor Scale(float s) const { return {red * s, green * s, blue * s, alpha * s}; }

    void AddRGB(const BFColor& c) { red += c.red, green += c.green, blue += c.blue; }
    void SubtractRGB(const BFColor& c) { red -= c.red, green -= c.green, blue -= c.blue; }

    void Normalize() // keeps the hue of what is too bright
    {
        red = std::max(red, 0.0f), green = std::max(green, 0.0f), blue = std::max(blue, 0.0f);
        const float most = std::max({red, green, blue});
        if (most > 1) {
            *this = {red / most, green / most, blue / most, 1};
        }
        alpha = std::clamp(alpha, 0.0f, 1.0f);
    }
};
