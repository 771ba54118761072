/*
 * Builds tiny pictures in memory and compares the rows and the written file byte by byte. One test
 * covers clipping, padding, row order and the headers together, the other the bit shifts for
 * 16-bit pixels.
 */
#include "common/code/core/BFBitmapFile.h"

#include <gtest/gtest.h>
#include <sstream>

namespace {

TEST(BFBitmapFile, WritesPaddedRowsFromTheBottom)
{
    // 6 x 3 pixels with their index as blue; the rectangle leaves out a row and a column.
    std::vector<std::uint8_t> pixels(6 * 3 * 4);
    for (std::size_t i = 0; i < pixels.size(); i += 4) {
        pixels[i] = std::uint8_t(i / 4);
        pixels[i + 2] = 200;
    }
    // The right edge of 99 is clipped to 6, which leaves 5 x 2 pixels.
    const BFBitmapFile::Rectangle area = {1, 99, 1, 3};
    BFBitmapFile file;
    file.SetFromPixels(pixels, 6, 3, 24, &area);
    // Row 1, column 1 of the source has index 1 * 6 + 1.
    EXPECT_EQ(file.GetRow(0)[0], 7);
    std::ostringstream out;
    EXPECT_EQ(file.WriteBin(out), 0);
    // The file size is 0x56 = 86: 54 bytes of headers and two rows of 16.
    const std::string header("BM\x56\0\0\0\0\0\0\0\x36\0\0\0"
                             "\x28\0\0\0\5\0\0\0\2\0\0\0\1\0\x18\0\0\0\0\0\x20\0\0\0"
                             "\x84\x12\0\0\x84\x12\0\0\0\0\0\0\0\0\0\0",
                             54);
    EXPECT_EQ(out.str().substr(0, 54), header);
    // Indices 13 to 17 in octal, one padding byte, then 7 from the row above.
    EXPECT_EQ(out.str().substr(54, 17), std::string("\15\0\xC8\16\0\xC8\17\0\xC8\20\0\xC8\21\0\xC8\0\7", 17));
    EXPECT_EQ(out.str().size(), 54 + 2 * 16);
    EXPECT_EQ(file.WriteBin(out), 0);
    out.setstate(std::ios::badbit);
    EXPECT_EQ(file.WriteBin(out), 1);
}

TEST(BFBitmapFile, Widens16BitPixels)
{
    // The word is 0xC9EB: blue 11 becomes 0x58, green 15 becomes 0x3C and red 25 becomes 0xC8.
    const std::array<std::uint8_t, 2> pixel = {0xEB, 0xC9};
    BFBitmapFile file;
    file.SetFromPixels565(pixel, 1, 1, 2);
    EXPECT_TRUE(std::ranges::equal(file.GetRow(0), std::array{0x58, 0x3C, 0xC8}));
}

} // namespace
