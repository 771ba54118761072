/*
 * Checks the message format byte by byte, the sharing of bytes between copies, the failure flag
 * and the tagged mode, then feeds random messages to the readers. The byte lists are the messages
 * themselves, so a change to the format must change them too.
 */
#include "common/code/core/BFNetStream.h"

#include "common/code/core/BFString.h"

#include <algorithm>
#include <array>
#include <functional>
#include <gtest/gtest.h>
#include <random>

namespace {

using Bytes = std::vector<std::uint8_t>;

Bytes GetBytes(const BFNetStream& stream)
{
    return Bytes(stream.GetBytes().begin(), stream.GetBytes().end());
}

TEST(BFNetStream, ReadsBackAllFieldTypes)
{
    const std::array<std::uint8_t, 2> block = {8, 9};
    BFNetStream inner, stream;
    inner.WriteU8(5);
    EXPECT_TRUE(stream.WriteU8(200) && stream.WriteU16(0x102) && stream.WriteS32(-2) && stream.WriteU32(7) &&
                stream.WriteString("ab") && stream.WriteBytes(block) && stream.WriteStream(inner) &&
                stream.WriteStream(BFNetStream()));
    // The numbers have their low byte first; "ab" and the block follow a 16-bit length. The last
    // seven bytes are the nested streams: 1, 0, 0, 5 is length, tagged flag and content, and 0, 0,
    // 0 is the empty one.
    EXPECT_EQ(GetBytes(stream), (Bytes{200, 2,   1, 0xFE, 255, 255, 255, 7, 0, 0, 0, 2, 0,
                                       'a', 'b', 2, 0,    8,   9,   1,   0, 0, 5, 0, 0, 0}));
    std::uint8_t u8 = 0;
    std::uint16_t u16 = 0, length = 0;
    std::int32_t s32 = 0;
    std::uint32_t u32 = 0;
    BFString text;
    std::array<std::uint8_t, 4> read{};
    // second starts with a byte in it, to show that reading an empty stream clears it.
    BFNetStream first, second = inner;
    EXPECT_TRUE(stream.ReadU8(u8) && stream.ReadU16(u16) && stream.ReadS32(s32) && stream.ReadU32(u32) &&
                stream.ReadString(text) && stream.ReadBytes(read, length) && stream.ReadStream(first) &&
                stream.ReadStream(second));
    EXPECT_TRUE(u8 == 200 && u16 == 0x102 && s32 == -2 && u32 == 7 && text == "ab" && length == 2 &&
                read[1] == 9);
    EXPECT_EQ(GetBytes(first), Bytes{5});
    EXPECT_EQ(second.GetLength(), 0);
    EXPECT_FALSE(stream.ReadU8(u8));
    EXPECT_FALSE(stream.HasFailed()) << "reaching the end is not an error";
}

TEST(BFNetStream, CopiesShareBytesUntilOneIsWrittenTo)
{
    BFNetStream stream;
    stream.WriteU8(1);
    BFNetStream copy = stream;
    EXPECT_EQ(copy.GetBytes().data(), stream.GetBytes().data());
    stream.WriteU8(2);
    EXPECT_EQ(GetBytes(copy), Bytes{1});
    EXPECT_EQ(GetBytes(stream), (Bytes{1, 2}));
}

TEST(BFNetStream, InvalidFieldFailsAllLaterReads)
{
    std::uint8_t u8 = 0;
    std::uint16_t u16 = 0;
    std::array<std::uint8_t, 1> small{};
    // One byte for a 16-bit number; a block of 2 for a destination of 1; a nested stream that
    // claims 65535 bytes where 2 are left. Each case leaves bytes unread, so the next ReadU8 can
    // fail only because of the flag.
    const std::pair<Bytes, std::function<bool(BFNetStream&)>> kCases[] = {
        {{1}, [&](BFNetStream& stream) { return stream.ReadU16(u16); }},
        {{2, 0, 7, 7, 1}, [&](BFNetStream& stream) { return stream.ReadBytes(small, u16); }},
        {{255, 255, 7, 7}, [&](BFNetStream& stream) { return stream.ReadStream(stream); }},
    };
    for (const auto& [bytes, read] : kCases) {
        BFNetStream stream(bytes, false);
        EXPECT_FALSE(read(stream));
        EXPECT_FALSE(stream.ReadU8(u8));
        stream.Rewind();
        EXPECT_TRUE(stream.ReadU8(u8));
    }
}

TEST(BFNetStream, TaggedStreamChecksTypesAndIsReadOnly)
{
    // The first 2 marks the 8-bit 5, and 4 marks the 16-bit 1. The second 2 doesn't match the
    // third read, which wants 16 bits.
    const Bytes bytes = {2, 5, 4, 1, 0, 2, 9};
    BFNetStream stream(bytes, true);
    std::uint8_t u8 = 0;
    std::uint16_t u16 = 0;
    EXPECT_TRUE(stream.ReadU8(u8) && stream.ReadU16(u16));
    EXPECT_TRUE(u8 == 5 && u16 == 1);
    EXPECT_FALSE(stream.ReadU16(u16));
    EXPECT_TRUE(stream.HasFailed());
    EXPECT_FALSE(stream.WriteU8(1));
}

TEST(BFNetStream, SurvivesAnyBytes)
{
    std::mt19937 random(7);
    for (int round = 0; round < 20000; ++round) {
        Bytes bytes(random() % 40);
        // Even rounds keep the values below 10, which gives more valid tags and more lengths that
        // fit.
        std::ranges::generate(bytes, [&] { return std::uint8_t(random() % (round % 2 ? 256 : 10)); });
        BFNetStream stream(bytes, random() % 2 != 0), nested;
        BFString text;
        std::array<std::uint8_t, 8> block{};
        std::uint16_t length = 0;
        std::int8_t s8 = 0;
        bool flag = false;
        // A read that doesn't fail takes at least one byte, so 39 reads finish the longest message
        // and the limit of 50 is reached only if reading stalls.
        for (int reads = 0; reads < 50 && !stream.HasFailed() && !stream.IsAtEnd(); ++reads) {
            switch (random() % 6) {
            case 0:
                stream.ReadString(text);
                break;
            case 1:
                stream.ReadBytes(block, length);
                break;
            case 2:
                stream.ReadStream(nested);
                break;
            case 3:
                stream.ReadS8(s8);
                break;
            case 4:
                stream.ReadBool(flag);
                break;
            case 5:
                stream.ReadU16(length);
                break;
            }
        }
        EXPECT_TRUE(stream.HasFailed() || stream.IsAtEnd());
        // A nested stream is cut out of the message, so it can't be longer.
        EXPECT_LE(nested.GetLength(), bytes.size());
    }
}

} // namespace
