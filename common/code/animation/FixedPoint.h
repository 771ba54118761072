#pragma once

#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFQuaternion.h"

#include <array>
#include <cmath>

// Positions in files and models are fixed-point numbers: this many units make 1.
constexpr float kFixedUnit = 4096;
using FixedVector = std::array<std::int16_t, 3>;

inline BFVector3 ToVector(const FixedVector& place)
{
    return BFVector3(place[0], place[1], place[2]) / kFixedUnit;
}

inline std::int16_t ToFixedPart(float value) // 0 if it is out of range or NaN
{
    return std::abs(value) < 32768 ? std::int16_t(value) : std::int16_t(0);
}

inline FixedVector ToFixed(const BFVector3& place)
{
    return {ToFixedPart(kFixedUnit * place.x), ToFixedPart(kFixedUnit * place.y),
            ToFixedPart(kFixedUnit * place.z)};
}

inline BFQuaternion ReadFixedRotation(std::istream& in) // components in units of 1/32767
{
    const auto parts = ReadBytes<std::array<std::int16_t, 4>>(in);
    const auto part = [&parts](std::size_t i) { return float(parts[i]) / 32767; };
    return {part(0), part(1), part(2), part(3)};
}
