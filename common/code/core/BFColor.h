#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

// A colour of light. Components range from 0 to 1, but may exceed 1 while contributions add up.
struct BFColor {
    float red = 1, green = 1, blue = 1, alpha = 1;

    void SetFromARGB(std::uint32_t argb)
    {
        const auto part = [argb](int shift) { return float(argb >> shift & 0xFF) / 255; };
        *this = {part(16), part(8), part(0), part(24)};
    }

    std::uint32_t ToARGB() const // clamps components that are out of range
    {
        const auto part = [](float x) {
            return std::uint32_t(std::lrint(std::max(std::min(255 * x, 255.0f), 0.0f)));
        };
        return part(alpha) << 24 | part(red) << 16 | part(green) << 8 | part(blue);
    }

    friend bool operator==(const BFColor&, const BFColor&) = default;
    friend BFColor operator+(const BFColor& a, const BFColor& b)
    {
        return {a.red + b.red, a.green + b.green, a.blue + b.blue, a.alpha + b.alpha};
    }
    friend BFColor operator*(float s, const BFColor& c) { return c.Scale(s); }
    BFColor Scale(float s) const { return {red * s, green * s, blue * s, alpha * s}; }

    void AddRGB(const BFColor& c) { red += c.red, green += c.green, blue += c.blue; }
    void SubtractRGB(const BFColor& c) { red -= c.red, green -= c.green, blue -= c.blue; }

    void Normalize() // scales down colours that are too bright, which keeps their hue
    {
        red = std::max(red, 0.0f), green = std::max(green, 0.0f), blue = std::max(blue, 0.0f);
        const float most = std::max({red, green, blue});
        if (most > 1) {
            *this = {red / most, green / most, blue / most, 1};
        }
        alpha = std::clamp(alpha, 0.0f, 1.0f);
    }
};
