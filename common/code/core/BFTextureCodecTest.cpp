#include "common/code/core/BFTextureCodec.h"

#include <gtest/gtest.h>

namespace {

using Pixels = std::array<std::uint8_t, 4 * 4 * 4>; // alpha, red, green, blue

std::array<std::uint8_t, 4> GetPixel(const Pixels& pixels, std::size_t i)
{
    return {pixels[4 * i], pixels[4 * i + 1], pixels[4 * i + 2], pixels[4 * i + 3]};
}

TEST(BFTextureCodec, DecodesTheDocumentedBlocks)
{
    using Color = std::array<std::uint8_t, 4>;
    Pixels pixels;
    // The end colours are red and blue; the first row holds codes 0 to 3.
    const std::array<std::uint8_t, 8> mixed = {0x00, 0xF8, 0x1F, 0x00, 0xE4, 0, 0, 0};
    BFDecodeDXT1(mixed, pixels, BFPixelFormat::A8R8G8B8, 4, 4);
    EXPECT_EQ(GetPixel(pixels, 0), (Color{255, 255, 0, 0}));
    EXPECT_EQ(GetPixel(pixels, 1), (Color{255, 0, 0, 255}));
    EXPECT_EQ(GetPixel(pixels, 2), (Color{255, 170, 0, 85}));
    EXPECT_EQ(GetPixel(pixels, 3), (Color{255, 85, 0, 170}));
    const std::array<std::uint8_t, 8> swapped = {0x1F, 0x00, 0x00, 0xF8, 0xE4, 0, 0, 0}; // code 3 is clear
    BFDecodeDXT1(swapped, pixels, BFPixelFormat::A8R8G8B8, 4, 4);
    EXPECT_EQ(GetPixel(pixels, 2), (Color{255, 127, 0, 127}));
    EXPECT_EQ(GetPixel(pixels, 3), (Color{0, 0, 0, 0}));

    const std::array<std::uint8_t, 16> alpha3 = {0xF8, 0, 0, 0,    0,    0, 0, 0x10,
                                                 0x1F, 0, 0, 0xF8, 0xE4, 0, 0, 0};
    BFDecodeDXT3(alpha3, pixels, BFPixelFormat::A8R8G8B8, 4, 4);
    EXPECT_EQ(GetPixel(pixels, 0), (Color{136, 0, 0, 255}));
    EXPECT_EQ(GetPixel(pixels, 3), (Color{0, 170, 0, 85})); // always four colours, in either word order
    EXPECT_EQ(GetPixel(pixels, 15)[0], 17);

    // End values 210 and 0, codes 0, 1, 2, 7; then 0 and 200, where codes 6 and 7 are 0 and 255.
    const std::array<std::uint8_t, 16> alpha5 = {210, 0, 0x88, 0x0E, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0};
    BFDecodeDXT5(alpha5, pixels, BFPixelFormat::A8R8G8B8, 4, 4);
    EXPECT_EQ(GetPixel(pixels, 0)[0], 210);
    EXPECT_EQ(GetPixel(pixels, 1)[0], 0);
    EXPECT_EQ(GetPixel(pixels, 2)[0], 180);
    EXPECT_EQ(GetPixel(pixels, 3)[0], 30);
    const std::array<std::uint8_t, 16> alpha5b = {0, 200, 0xBA, 0x0F, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0};
    BFDecodeDXT5(alpha5b, pixels, BFPixelFormat::A8R8G8B8, 4, 4);
    EXPECT_EQ(GetPixel(pixels, 0)[0], 40);
    EXPECT_EQ(GetPixel(pixels, 1)[0], 255);
    EXPECT_EQ(GetPixel(pixels, 2)[0], 0);
}

TEST(BFTextureCodec, KeepsTransparentPixelsAndPartialBlocks)
{
    // 5 x 1 pixels, blue, green, red, alpha: the second is clear, the fifth starts a block of its own.
    std::array<std::uint8_t, 20> pixels = {0,   0,   255, 255, 9, 9,   9, 0,   0, 0,
                                           255, 255, 255, 0,   0, 255, 0, 255, 0, 255};
    std::array<std::uint8_t, 16> blocks;
    const BFTextureCodecDesc source = {5, 1, 20, BFTextureCodecDesc::Format::Pixels, pixels};
    BFTextureCodecDesc destination = {5, 1, 0, BFTextureCodecDesc::Format::DXT1, blocks};
    ASSERT_EQ(BFTextureCodec::Convert(source, destination), 0);
    std::array<std::uint8_t, 20> decoded;
    BFDecodeDXT1(blocks, decoded, BFPixelFormat::A8R8G8B8, 5, 1);
    EXPECT_EQ(decoded, (std::array<std::uint8_t, 20>{255, 255, 0,   0, 0, 0,   0,   0, 255, 255,
                                                     0,   0,   255, 0, 0, 255, 255, 0, 255, 0}));
    destination.mFormat = BFTextureCodecDesc::Format::DXT5; // needs twice the room
    EXPECT_EQ(BFTextureCodec::Convert(source, destination), BFTextureCodec::kBadDestination);
}

} // namespace
