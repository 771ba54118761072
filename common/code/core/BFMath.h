#pragma once

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <cstdint>
#include <numbers>

// Angles are in radians. Zero tests, degenerate shapes and containment all use this tolerance.
inline constexpr float kBFTolerance = 1e-6f;
inline constexpr float kBFPi = std::numbers::pi_v<float>;

inline bool IsNearlyZero(float x)
{
    return std::abs(x) <= kBFTolerance;
}

// The upper mantissa bits of 1/sqrt(f) and sqrt(f) for f from 0.5 to 2, indexed by the lowest exponent bit
// and the nine highest mantissa bits. Built at compile time, so static initialisers can use them too.
struct BFFastMathTables {
    std::array<std::uint32_t, 1024> invSqrt, sqrt;
};
extern const BFFastMathTables gFastMathTables;

// 1/sqrt(x) for x > 0. Finite for 0, so that a zero vector stays zero when it is normalised.
inline float FastInvSqrt(float x)
{
    const auto bits = std::bit_cast<std::uint32_t>(x);
    const std::uint32_t exponent = ((0xBE000000 - (bits & 0x7F800000)) >> 1) & 0x7F800000;
    float y = std::bit_cast<float>(exponent | gFastMathTables.invSqrt[bits >> 14 & 0x3FF]);
    y = 0.5f * y * (3 - x * y * y);
    return 0.5f * y * (3 - x * y * y);
}

// Accurate to about 2^-18; 0 for x below 2^-46.
inline float FastSqrt(float x)
{
    if (x < 0x1p-46f) {
        return 0;
    }
    const auto bits = std::bit_cast<std::uint32_t>(x);
    const std::uint32_t exponent = (((bits & 0x7F800000) + 0x3F800000) >> 1) & 0x7F800000;
    const float y = std::bit_cast<float>(exponent | gFastMathTables.sqrt[bits >> 14 & 0x3FF]);
    return 0.5f * y * (3 - y * y / x);
}

inline float SinApprox(float x) // accurate up to a quarter turn
{
    const float x2 = x * x;
    return x * (1 + x2 * (-0.16666f + x2 * (0.0083143f - x2 * 0.00018542f)));
}

struct BFSinCos {
    float sin, cos;
};
BFSinCos SinCos(float angle); // accurate to about 0.002

inline float SafeAcos(float x)
{
    return std::acos(std::clamp(x, -1.0f, 1.0f));
}
float WrapAngle(float angle); // the result is in [0, 2 pi)
// The shortest turn between two angles, at most half a turn either way.
inline float GetTurn(float from, float to)
{
    return std::remainder(to - from, 2 * kBFPi);
}
