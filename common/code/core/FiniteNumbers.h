#pragma once

#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFQuaternion.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cmath>

// For numbers from files or other machines. NaN and infinity would spread to everything computed from them,
// so they fail the stream.

template <class T>
concept Numbers = std::is_same_v<T, float> || std::is_same_v<T, BFVector2> || std::is_same_v<T, BFVector3> ||
                  std::is_same_v<T, BFQuaternion>;

template <Numbers T> bool IsFinite(const T& value)
{
    const auto numbers = std::bit_cast<std::array<float, sizeof(T) / sizeof(float)>>(value);
    return std::ranges::all_of(numbers, [](float number) { return std::isfinite(number); });
}

template <Numbers T> void ReadFinite(std::istream& in, T& value)
{
    ReadBytes(in, value);
    if (!IsFinite(value)) {
        value = {};
        in.setstate(std::ios::failbit);
    }
}

template <Numbers T> T ReadFinite(std::istream& in)
{
    T value{};
    ReadFinite(in, value);
    return value;
}
