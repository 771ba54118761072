#pragma once

#include "common/code/core/BFVector3.h"

#include <cstdint>
#include <istream>
#include <ostream>
#include <span>
#include <type_traits>

// Numbers and plain structs are stored as raw bytes, little-endian like the machine.
template <class T> void ReadBytes(std::istream& in, T& value)
{
    static_assert(std::is_trivially_copyable_v<T>);
    if constexpr (std::is_same_v<T, bool>) { // a damaged file may hold bytes other than 0 and 1
        std::uint8_t byte = value;
        ReadBytes(in, byte);
        value = byte != 0;
    } else {
        in.read(reinterpret_cast<char*>(&value), sizeof(T));
    }
}

template <class T> T ReadBytes(std::istream& in) // zero when the stream has ended
{
    T value{};
    ReadBytes(in, value);
    return value;
}

template <class T> void ReadItems(std::istream& in, std::span<T> items)
{
    static_assert(std::is_trivially_copyable_v<T>);
    in.read(reinterpret_cast<char*>(items.data()), std::streamsize(items.size_bytes()));
}

template <class T> void WriteBytes(std::ostream& out, const T& value)
{
    static_assert(std::is_trivially_copyable_v<T>);
    out.write(reinterpret_cast<const char*>(&value), sizeof(T));
}

std::uint64_t CountBytesLeft(std::istream& in);

// Reads a 4-byte count of items of at least the given size. If the remaining bytes can't hold that many, it
// fails the stream and returns 0, so that a damaged file never causes a huge allocation.
std::uint32_t ReadCount(std::istream& in, std::uint32_t smallestItem);

// Floats in 3 bytes (zero in 2), with a mantissa accurate to about 2^-16.
float ReadPackedFloat(std::istream& in);
void WritePackedFloat(std::ostream& out, float value);
BFVector3 ReadPackedVector(std::istream& in);
void WritePackedVector(std::ostream& out, const BFVector3& value);

// A mask byte, followed by the bytes that aren't zero.
std::uint32_t ReadCompactUInt32(std::istream& in);
void WriteCompactUInt32(std::ostream& out, std::uint32_t value);
