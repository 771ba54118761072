/*
 * Encodes numbers for binary streams: counts checked against the bytes that remain, floats
 * squeezed into three bytes, integers without their zero bytes. Each reader must be called where
 * its writer was, since nothing in the stream tells the encodings apart. After a failed read, the
 * stream's state tells, not the value returned.
 */
#include "common/code/core/BFBinaryStream.h"

#include <algorithm>
#include <cmath>
#include <limits>

std::uint64_t CountBytesLeft(std::istream& in)
{
    const std::istream::pos_type here = in.tellg();
    // A failed stream reports position -1, which counts as nothing left.
    if (here < 0) {
        return 0;
    }
    in.seekg(0, std::ios::end);
    const std::istream::pos_type end = in.tellg();
    in.seekg(here);
    return end > here ? std::uint64_t(end - here) : 0;
}

std::uint32_t ReadCount(std::istream& in, std::uint32_t smallestItem)
{
    const auto count = ReadBytes<std::uint32_t>(in);
    // The product needs 64 bits: 0x40000000 items of 4 bytes would wrap to 0 in 32 bits and pass.
    if (!in || std::uint64_t(count) * smallestItem > CountBytesLeft(in)) {
        in.setstate(std::ios::failbit);
        return 0;
    }
    return count;
}

float ReadPackedFloat(std::istream& in)
{
    const auto code = ReadBytes<std::int16_t>(in);
    // Zero has no exponent byte; reading one would eat the start of the next value.
    if (code == 0) {
        return 0;
    }
    int exponent = ReadBytes<std::int8_t>(in);
    if (exponent == -128) { // the writer's 128, wrapped around: it writes nothing below -125
        exponent = 128;
    }
    // The factor is 1/65534. The code holds the mantissa's distance from 1 or -1, so its sign is
    // opposite to the value's: -16383 gives -0.24999, then 0.75001.
    const float part = float(code) * 0.0000152592547f;
    return std::ldexp(part < 0 ? part + 1 : part - 1, exponent);
}

void WritePackedFloat(std::ostream& out, float value)
{
    int exponent = 0;
    constexpr float kLargest = std::numeric_limits<float>::max();
    const float mantissa = std::frexp(std::clamp(value, -kLargest, kLargest), &exponent);
    // Subnormal numbers have exponents below -125 and are stored as zero, like NaN.
    if (mantissa == 0 || std::isnan(mantissa) || exponent < -125) {
        WriteBytes(out, std::int16_t(0));
        return;
    }
    const float part = mantissa >= 0 ? mantissa - 1 : mantissa + 1;
    // The distance is at most 0.5, so the code stays within 32767 either way.
    auto code = std::int16_t(part * 65534);
    if (code == 0) { // would read back as zero
        code = part > 0 ? 1 : -1;
    }
    WriteBytes(out, code);
    WriteBytes(out, std::int8_t(exponent));
}

BFVector3 ReadPackedVector(std::istream& in)
{
    const float x = ReadPackedFloat(in), y = ReadPackedFloat(in);
    return {x, y, ReadPackedFloat(in)};
}

void WritePackedVector(std::ostream& out, const BFVector3& value)
{
    WritePackedFloat(out, value.x);
    WritePackedFloat(out, value.y);
    WritePackedFloat(out, value.z);
}

std::uint32_t ReadCompactUInt32(std::istream& in)
{
    const auto present = ReadBytes<std::uint8_t>(in);
    std::uint32_t value = 0;
    for (int i = 0; i < 4; ++i) {
        // Bit i announces byte i, lowest first: 9, 1, 1 gives 0x01000001.
        if (present & (1 << i)) {
            value |= std::uint32_t(ReadBytes<std::uint8_t>(in)) << (8 * i);
        }
    }
    return value;
}

void WriteCompactUInt32(std::ostream& out, std::uint32_t value)
{
    std::uint8_t present = 0;
    for (int i = 0; i < 4; ++i) {
        if ((value >> (8 * i)) & 0xFF) {
            present = std::uint8_t(present | (1 << i));
        }
    }
    WriteBytes(out, present);
    for (int i = 0; i < 4; ++i) {
        if (present & (1 << i)) {
            WriteBytes(out, std::uint8_t(value >> (8 * i)));
        }
    }
}
