/*
 * Checks the exact bytes of the packed encodings and then reads the same stream back, so a change
 * to both writer and reader that still round-trips is noticed too. The bool test feeds in bytes
 * that WriteBytes wouldn't produce from a bool.
 */
#include "common/code/core/BFBinaryStream.h"

#include <cmath>
#include <gtest/gtest.h>
#include <limits>
#include <sstream>

namespace {

using namespace std::string_literals;

TEST(BFBinaryStream, PacksFloatsIntoThreeBytes)
{
    constexpr float kLargest = std::numeric_limits<float>::max();
    const struct {
        float value;
        std::string bytes;
        // What comes back after rounding: 0.75 is stored as -16383, the truncated -16383.5, and
        // returns slightly larger.
        float read;
    } kCases[] = {
        {1, "\x01\x80\x01", 1},
        {-1, "\xff\x7f\x01", -1},
        {0.75f, "\x01\xc0\0"s, 0.7500076f},
        {0.99999f, "\xff\xff\0"s, 0.9999847f},
        {0, "\0\0"s, 0},
        {1e-38f, "\0\0"s, 0},
        {kLargest, "\xff\xff\x80", kLargest},
        {-std::numeric_limits<float>::infinity(), "\x01\x00\x80"s, -kLargest},
        {std::nanf(""), "\0\0"s, 0},
    };
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.value);
        std::stringstream stream;
        WritePackedFloat(stream, c.value);
        EXPECT_EQ(stream.str(), c.bytes);
        // Dividing by the expected value makes the tolerance relative, which suits 1 and the
        // largest float alike. An expected zero is compared directly.
        EXPECT_NEAR(ReadPackedFloat(stream) / (c.read == 0 ? 1 : c.read), c.read == 0 ? 0 : 1, 2e-5);
    }
}

TEST(BFBinaryStream, ReadsAnyNonZeroByteAsTrue)
{
    std::stringstream damaged("\x02\0"s);
    EXPECT_TRUE(ReadBytes<bool>(damaged));
    EXPECT_FALSE(ReadBytes<bool>(damaged));
}

TEST(BFBinaryStream, CompactNumbersOmitZeroBytes)
{
    // Zero is a mask byte alone; the largest value takes five bytes.
    for (const auto& [value, bytes] :
         {std::pair{0u, "\0"s}, {0x01000001u, "\x09\x01\x01"s}, {0xFFFFFFFFu, "\x0f\xff\xff\xff\xff"s}}) {
        std::stringstream stream;
        WriteCompactUInt32(stream, value);
        EXPECT_EQ(stream.str(), bytes);
        EXPECT_EQ(ReadCompactUInt32(stream), value);
    }
}

} // namespace
