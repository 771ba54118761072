/*
 * Pins down the byte layouts of the pixel formats and the matching of colours to a palette.
 * Indexed images are made by writing a small file in memory and loading it, after which the same
 * image converts in both directions.
 */
#include "common/code/core/BFB.h"

#include <gtest/gtest.h>
#include <sstream>

namespace {

using Format = BFB::Format;

// Bits that don't fit are cut off and come back as zero: red 0xCF keeps its top five bits as 0x19
// and returns as 0xC8. A format without alpha returns 255.
TEST(BFPixel, FormatsKeepTheTopBits)
{
    const BFPixel kColor = {.alpha = 0x9F, .blue = 0x5F, .green = 0x3F, .red = 0xCF};
    const struct {
        Format format;
        std::array<std::uint8_t, 4> bytes;
        BFPixel back;
    } kCases[] = {
        {Format::R5G6B5, {0xEB, 0xC9}, {255, 0x58, 0x3C, 0xC8}},
        {Format::A1R5G5B5, {0xEB, 0xE4}, {255, 0x58, 0x38, 0xC8}},
        {Format::A4R4G4B4, {0x35, 0x9C}, {0x90, 0x50, 0x30, 0xC0}},
        {Format::R8G8B8, {0xCF, 0x3F, 0x5F}, {255, 0x5F, 0x3F, 0xCF}},
        {Format::A8R8G8B8, {0x9F, 0xCF, 0x3F, 0x5F}, kColor},
    };
    for (const auto& [format, bytes, back] : kCases) {
        std::array<std::uint8_t, 4> encoded = {};
        EncodePixel(format, kColor, encoded.data());
        // Compares all four bytes, so a shorter format must also leave the remaining ones
        // untouched.
        EXPECT_EQ(encoded, bytes) << int(format);
        EXPECT_EQ(DecodePixel(format, bytes.data()), back) << int(format);
    }
}

// A version 7 file of 4 x 1 pixels.
BFB LoadIndexed(std::uint8_t bits, const std::string& channelBits, const std::string& body)
{
    const auto word = [](int value) { return std::string{char(value), 0, 0, 0}; };
    std::string file = word(7) + word(4) + word(1) + '\1' + word(bits) + std::string("\1\0", 2);
    for (const char channel : channelBits) {
        file += word(channel);
    }
    // The zeros stand for the properties after the pixels, which take 65 bytes in version 7 when
    // their counts are zero.
    std::istringstream in(file + body + std::string(100, '\0'));
    BFB image;
    EXPECT_TRUE(image.ReadBinary(in));
    return image;
}

TEST(BFB, IndexedPixelsTakeTheNearestPaletteColor)
{
    std::string palette(16 * 4, '\0');
    // Entries 1 to 3, in the order alpha, red, green, blue. The two greens show that the first
    // match wins.
    palette.replace(4, 12, "\xff\xff\0\0\xff\0\xff\0\xff\0\xff\0", 12); // red, green, green
    const BFB image = LoadIndexed(4, "\10\10\10\10", palette + "\x21\x03");
    EXPECT_EQ(image.GetFormat(), Format::I4P32);
    const BFPixel red = {255, 0, 0, 255};
    const BFPixel green = {255, 0, 255, 0};
    EXPECT_EQ(image.ConvertTo32(image.GetPixels(), 4, 1), (std::vector{red, green, green, BFPixel()}));
    EXPECT_EQ(image.GetPixel(1, 0), green);

    const std::vector<BFPixel> pixels = {{250, 9, 200, 30}, red, {0, 9, 0, 0}, {250, 9, 200, 30}};
    std::vector<std::uint8_t> indices(2);
    image.ConvertFrom32(pixels, indices, 4, 1);
    // The first pixel is nearest to green (distance 4031, against 90731 for red) and takes index
    // 2; red takes 1. With the earlier pixel in the low half that makes 0x12.
    EXPECT_EQ(indices, (std::vector<std::uint8_t>{0x12, 0x20}));
}

TEST(BFB, OneBitAlphaTreatsPartialAlphaAsOpaque)
{
    std::string palette(256 * 2, '\0');
    palette.replace(2, 4, "\0\x80\x1f\0", 4); // opaque black, clear blue
    const BFB image = LoadIndexed(8, "\5\5\5\1", palette + std::string("\0\1\2\0", 4));
    EXPECT_EQ(image.GetPixel(1, 0), (BFPixel{255, 0, 0, 0}));
    std::vector<std::uint8_t> indices(4);
    image.ConvertFrom32(std::vector<BFPixel>{{9, 0, 0, 0}, {0, 0, 0, 0}, {0, 240, 0, 0}, {255, 0, 0, 9}},
                        indices, 4, 1);
    // Alpha 9 counts as opaque and finds entry 1, while only alpha 0 can prefer the clear entries
    // 0 and 2.
    EXPECT_EQ(indices, (std::vector<std::uint8_t>{1, 0, 2, 1}));
}

} // namespace
