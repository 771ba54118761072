/*
 * Checks how images build, fade, drop, resize and compress their mip levels, using pictures made
 * in memory. The helpers pass raw bytes to SetFromPixels, which also builds the smaller levels, so
 * a test can start from a finished image. The expected counts follow from halving the sides down
 * to 8 pixels: a side of 256 gives 128, 64, 32, 16 and 8, which is five levels.
 */
#include "common/code/core/BFB.h"

#include <gtest/gtest.h>

namespace {

using Format = BFB::Format;

// A disc with soft colours, half transparent on the left side.
BFB MakePicture(std::uint32_t width, std::uint32_t height, Format format = Format::A8R8G8B8)
{
    std::vector<std::uint8_t> pixels;
    for (std::uint32_t y = 0; y < height; ++y) {
        for (std::uint32_t x = 0; x < width; ++x) {
            // The subtraction wraps around for x left of the centre, but the square is still right
            // in 32-bit unsigned arithmetic. At 256 x 256 the limit is 8192, a radius of about 90
            // pixels.
            const bool isInside =
                (x - width / 2) * (x - width / 2) + (y - height / 2) * (y - height / 2) < width * height / 8;
            // SetFromPixels takes alpha first and then the colour in the field order of BFPixel,
            // so blue grows with x, green shows the disc and red grows with y.
            pixels.insert(pixels.end(),
                          {std::uint8_t(x < width / 2 ? 119 : 255), std::uint8_t(x * 255 / width),
                           std::uint8_t(isInside ? 200 : 40), std::uint8_t(y * 255 / height)});
        }
    }
    BFB image;
    image.SetFromPixels(pixels, width, height, 4, format);
    return image;
}

BFB MakeWhite(std::uint32_t side)
{
    BFB image;
    image.SetFromPixels(std::vector<std::uint8_t>(std::size_t(side) * side * 3, 255), side, side, 3,
                        Format::R8G8B8);
    return image;
}

TEST(BFB, MipLevelsKeepTheBrightness)
{
    BFB image = MakeWhite(256);
    ASSERT_EQ(image.GetLevelCount(), 5);
    EXPECT_EQ(image.GetLevel(5).size(), 8 * 8 * 3);
    EXPECT_EQ(image.GetLevel(5)[100], 255);
    image.FadeMipLevels();
    EXPECT_EQ(image.GetPixels()[0], 255);
    // Fading leaves the full-size level alone and darkens the smaller ones progressively: 255
    // falls to three quarters (191) and then to three fifths (153).
    EXPECT_EQ(image.GetLevel(1)[0], 191);
    EXPECT_EQ(image.GetLevel(2)[0], 153);
}

TEST(BFB, SubSampleDropsTheLargestLevels)
{
    BFB image = MakePicture(256, 256);
    // Copied beforehand, because SubSample changes the levels and this data is needed for the
    // comparison afterwards.
    const std::vector<std::uint8_t> second(image.GetLevel(2).begin(), image.GetLevel(2).end());
    EXPECT_TRUE(image.SubSample(2));
    EXPECT_EQ(image.GetWidth(), 64);
    EXPECT_EQ(image.GetLevelCount(), 3);
    EXPECT_TRUE(std::ranges::equal(image.GetPixels(), second));
    // Only three levels are left at this point, so asking for nine stops at the smallest, 8 x 8.
    EXPECT_TRUE(image.SubSample(9));
    EXPECT_EQ(image.GetWidth(), 8);
    EXPECT_EQ(image.GetLevelCount(), 0);
}

TEST(BFB, SubSampleWithoutLevelsResizesTheImage)
{
    BFB image;
    // Must be cleared before SetFromPixels, which ends by generating the levels.
    image.GetProperties().mFlags[BFB::Properties::kHasMipLevels] = 0;
    image.SetFromPixels(std::vector<std::uint8_t>(64 * 32 * 3), 64, 32, 3, Format::R5G6B5);
    // With no levels to drop, the picture itself is halved, and only until the shorter side is 8:
    // 64 x 32 becomes 16 x 8 after two of the five steps.
    EXPECT_TRUE(image.SubSample(5));
    EXPECT_EQ(image.GetWidth(), 16);
    EXPECT_EQ(image.GetHeight(), 8);
    EXPECT_FALSE(MakePicture(100, 64).SubSample(1));
}

TEST(BFB, ResizesToAnySize)
{
    BFB image = MakePicture(100, 70);
    BFB target;
    ASSERT_TRUE(image.SubSamplePixels(target, 201, 140)); // larger: pixels repeat
    // A target position maps back by rounding down: 200 * 100 / 201 gives column 99 and 139 * 70 /
    // 140 gives row 69.
    EXPECT_EQ(target.GetPixel(200, 139), image.GetPixel(99, 69));
    EXPECT_EQ(target.GetPixel(101, 1), image.GetPixel(50, 0));
    EXPECT_TRUE(image.SubSampleToSquare());
    // 64 is the largest power of two that fits into the shorter side, 70.
    EXPECT_EQ(image.GetWidth(), 64);
    EXPECT_EQ(image.GetHeight(), 64);
    EXPECT_EQ(image.GetLevelCount(), 0); // the old size had none
    image.GetProperties().mFlags[BFB::Properties::kHasMipLevels] = 1;
    image.GenerateMipMaps();
    EXPECT_EQ(image.GetLevelCount(), 3);
}

// Averages the absolute difference over the four channels of all pixels, on the scale 0 to 255.
// The image b must be at least as large as a, and a must not be empty.
double GetMeanDifference(const BFB& a, const BFB& b)
{
    double sum = 0;
    for (std::uint32_t y = 0; y < a.GetHeight(); ++y) {
        for (std::uint32_t x = 0; x < a.GetWidth(); ++x) {
            const BFPixel p = a.GetPixel(x, y);
            const BFPixel q = b.GetPixel(x, y);
            sum += std::abs(p.red - q.red) + std::abs(p.green - q.green) + std::abs(p.blue - q.blue) +
                   std::abs(p.alpha - q.alpha);
        }
    }
    return sum / (4 * a.GetWidth() * a.GetHeight());
}

TEST(BFB, CompressedImagesResembleTheirOriginals)
{
    for (const int kind : {0, 2, 4}) {
        SCOPED_TRACE(kind);
        // Kind 0 can't store half transparent pixels.
        const BFB original = MakePicture(64, 32, kind == 0 ? Format::R8G8B8 : Format::A8R8G8B8);
        BFB image = original;
        ASSERT_TRUE(image.Compress(kind));
        // 64 x 32 pixels are 16 x 8 blocks of 4 x 4 pixels. At 8 bytes a block that makes 1024
        // bytes, at 16 bytes 2048.
        EXPECT_EQ(image.GetPixels().size(), kind == 0 ? 1024 : 2048);
        ASSERT_TRUE(image.SubSample(1));
        EXPECT_TRUE(image.IsCompressed());
        image.GenerateMipMaps();
        image.FadeMipLevels();
        // The image is now 32 x 16, so its first level is 16 x 8: eight blocks, hence 64 or 128
        // bytes.
        EXPECT_EQ(image.GetLevel(1).size(), kind == 0 ? 64 : 128);
        ASSERT_TRUE(image.Decompress());
        EXPECT_EQ(image.GetFormat(), Format::A8R8G8B8);

        BFB half = original;
        half.SubSample(1);
        // Compression loses detail, so the result only has to be close to the uncompressed picture
        // after the same reduction.
        EXPECT_LT(GetMeanDifference(image, half), 8);
    }
    EXPECT_FALSE(MakePicture(8, 8).Compress(1));
}

TEST(BFB, ProcessingFreedPixelsDoesNothing)
{
    for (const int kind : {0, -1}) {
        BFB image = MakePicture(64, 64);
        image.Compress(kind);
        // The size and format of the image outlive its pixels, so the calls below have to notice
        // the missing data themselves.
        image.FreePixels();
        image.GenerateMipMaps();
        image.FadeMipLevels();
        image.ConvertToTrueColor(true);
        EXPECT_FALSE(image.SubSample(1));
        EXPECT_FALSE(image.Compress(4));
        EXPECT_TRUE(image.GetPixels().empty());
    }
}

} // namespace
