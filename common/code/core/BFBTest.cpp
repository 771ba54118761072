/*
 * Builds image files in memory, field by field, and loads them to check the reader against valid,
 * unusual and damaged input. Write turns a File description into bytes, and Load feeds them to
 * BFB::ReadBinary. Pixels and smaller levels are filled with different bytes, so a reader that
 * takes too few or too many bytes shows up in the last byte of either.
 */
#include "common/code/core/BFB.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFLog.h"
#include "platform/os/TestFolder.h"

#include <gtest/gtest.h>
#include <random>
#include <sstream>

namespace {

// The defaults describe a valid file of version 10 with 16 x 16 pixels and one smaller level.
// Tests change only what they are about, and must adapt the sizes themselves when the format or
// dimensions change.
struct File {
    std::uint32_t version = 10;
    std::uint32_t width = 16;
    std::uint32_t height = 16;
    std::uint32_t bitsPerIndex = 0;
    std::array<std::int32_t, 4> channelBits = {8, 8, 8, 8};
    std::int32_t compression = -1;
    std::uint32_t bodySize = 16 * 16 * 4; // palette and pixels
    std::uint32_t levelCount = 1;
    std::uint32_t levelsSize = 8 * 8 * 4;
};

void WriteZeros(std::ostream& out, std::size_t count)
{
    out << std::string(count, '\0');
}

// Writes the fields in the order in which they are read, leaving out those that the version
// doesn't have. Sizes and counts are written as given, even if they contradict each other, which
// the tests of invalid files rely on.
std::string Write(const File& file)
{
    std::ostringstream out;
    const std::uint32_t version = file.version;
    WriteBytes(out, std::array{version, file.width, file.height});
    WriteZeros(out, version == 0 ? 4 : 0);
    if (version >= 7) {
        WriteBytes(out, std::uint8_t(file.bitsPerIndex != 0));
        WriteBytes(out, file.bitsPerIndex);
        WriteZeros(out, 2);
    }
    WriteBytes(out, file.channelBits);
    if (version >= 9) {
        WriteZeros(out, 4);
        WriteBytes(out, file.compression);
    }
    out << std::string(file.bodySize, '\x11');
    if (version >= 10) {
        WriteBytes(out, std::array{2, 0, 0});
    }
    if (version >= 6) { // one entry with one item, and a blob
        // The entry count and the blob length, both ahead of the entry itself.
        WriteBytes(out, std::array{1, 3});
        out << "xyz";
        BFString("entry").WriteBin(out);
        WriteBytes(out, 1);
        WriteZeros(out, 16);
    }
    if (version >= 2) {
        out << std::string(version >= 8 ? 8 : version >= 4 ? 7 : 5, '\1');
        // The animation mode and the alpha function, and from version 5 on the two blend modes
        // between them.
        WriteZeros(out, version >= 5 ? 16 : 8);
        // The alpha reference is a single byte; the frame period and four other values take four
        // bytes each.
        WriteZeros(out, 1 + 5 * 4);
        WriteBytes(out, 1);
        BFString("frame").WriteBin(out);
        WriteBytes(out, std::array{file.levelCount, 0u});
    }
    if (version >= 3) {
        WriteBytes(out, std::uint8_t(1));
        BFString("thermal").WriteBin(out);
        WriteBytes(out, 77);
    }
    if (version == 500) {
        WriteBytes(out, 4);
        out << "\5\6\7\7";
    }
    out << std::string(file.levelsSize, '\x22');
    return out.str();
}

bool Load(const std::string& bytes, BFB& image)
{
    std::istringstream in(bytes);
    return image.ReadBinary(in);
}

TEST(BFB, ReadsEveryVersionCompletely)
{
    for (const std::uint32_t version : {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 500}) {
        SCOPED_TRACE(version);
        BFB image;
        ASSERT_TRUE(Load(Write({.version = version}), image));
        EXPECT_EQ(image.GetFormat(), BFB::Format::A8R8G8B8);
        EXPECT_EQ(image.GetPixels().back(), 0x11);
        ASSERT_EQ(image.GetLevelCount(), 1);
        EXPECT_EQ(image.GetLevel(1).back(), 0x22);
        EXPECT_EQ(image.GetProperties().mText, version >= 3 ? "thermal" : "");
        EXPECT_EQ(image.GetProperties().mNumber, version >= 3 ? 77 : -1);
        // Only version 500 carries the extra bytes written above, the first of which arrives here.
        EXPECT_EQ(image.GetMipSettings().mFilterKind, version == 500 ? 5 : 3);
    }
}

TEST(BFB, ReadsCompressedAndIndexedPixels)
{
    BFB image;
    ASSERT_TRUE(Load(Write({.width = 256,
                            .height = 256,
                            .channelBits = {5, 6, 5, 0},
                            .compression = 0,
                            .bodySize = 32768,
                            .levelCount = 0, // derived from the size: 5
                            .levelsSize = 8192 + 2048 + 512 + 128 + 32}),
                     image));
    EXPECT_EQ(image.GetFormat(), BFB::Format::BC0);
    ASSERT_EQ(image.GetLevelCount(), 5);
    EXPECT_EQ(image.GetLevel(5).size(), 32);

    // Loads into the same image, so nothing of the compressed one may remain.
    ASSERT_TRUE(Load(Write({.width = 100,
                            .height = 100,
                            .bitsPerIndex = 4,
                            .channelBits = {5, 5, 5, 1},
                            .bodySize = 16 * 2 + 5000,
                            .levelCount = 0,
                            .levelsSize = 0}),
                     image));
    EXPECT_EQ(image.GetFormat(), BFB::Format::I4P16);
    // 16 palette entries of two bytes. The 10000 pixels take half a byte each.
    EXPECT_EQ(image.GetPalette().size(), 32);
    EXPECT_EQ(image.GetPixels().size(), 5000);
    // A level count of 0 means derived from the size, and a side of 100 gives no levels.
    EXPECT_EQ(image.GetLevelCount(), 0);
}

TEST(BFB, GeneratesMissingMipLevels)
{
    BFB image;
    // Version 1 has no properties, and this file ends after its pixels, so the levels of 16 x 16
    // and 8 x 8 have to be computed.
    ASSERT_TRUE(
        Load(Write({.version = 1, .width = 32, .height = 32, .bodySize = 4096, .levelsSize = 0}), image));
    ASSERT_EQ(image.GetLevelCount(), 2);
    EXPECT_EQ(image.GetLevel(2).size(), 8 * 8 * 4);
    // Averaging equal pixels doesn't change them.
    EXPECT_EQ(image.GetLevel(2).back(), 0x11);
}

TEST(BFB, RejectsInvalidFiles)
{
    BFB image;
    // A valid image comes first, so that the end of the test can show that failed loads left it
    // unchanged.
    ASSERT_TRUE(Load(Write({}), image));
    const File kCases[] = {
        {.version = 11},
        {.version = 501},
        {.width = 0},
        {.width = 0xFFFFFFFF, .height = 0xFFFFFFFF},
        {.width = 65535, .height = 65535},
        {.bitsPerIndex = 5},
        {.channelBits = {8, 8, 8, 1}},
        {.compression = 5},
        {.levelCount = 0xFFFFFFFF},
    };
    for (const File& file : kCases) {
        // The loop takes references into the array, so this difference is the index of the failing
        // case.
        EXPECT_FALSE(Load(Write(file), image)) << &file - kCases;
    }
    EXPECT_FALSE(image.LoadFile("no/such.bfb"));
    EXPECT_FALSE(image.LoadFile("/")); // a folder can be opened, but not read
    EXPECT_EQ(image.GetPixels().back(), 0x11);
}

TEST(BFB, FileNamesIgnoreCase)
{
    const TestFolder folder;
    // The names here and in LoadFile differ in case for both the folder and the file.
    TestFolder::Write("Pictures/Wall.BFB", Write({}));
    BFB image;
    EXPECT_TRUE(image.LoadFile("pictures/wall.bfb"));
}

TEST(BFB, SurvivesDamagedFiles)
{
    BFLog::Create(BFLog::kMain)->SetEcho(false); // hundreds of headers are rejected
    // The fixed seed makes each run damage the same bytes, so a failure can be repeated.
    std::mt19937 random(145);
    int loaded = 0;
    for (int round = 0; round < 600; ++round) {
        const int compression = int(random() % 6) - 1;
        // The size of 16 x 16 pixels: 1024 bytes uncompressed, otherwise 16 blocks of 8 or 16
        // bytes.
        const std::uint32_t bodySize = compression < 0 ? 1024 : compression == 0 ? 128 : 256;
        std::string bytes = Write({.compression = compression, .bodySize = bodySize});
        // The header of version 10 takes 43 bytes, so 50 reaches just into the pixels.
        const std::size_t reach = round % 2 == 0 ? 50 : bytes.size(); // the header, or anywhere
        for (int i = 0; i < 2; ++i) {
            // Two in three changes use a value from 0 to 16, which is more likely to pass as a
            // plausible field than a random byte.
            bytes[random() % reach] = char(random() % 3 == 0 ? random() : random() % 17);
        }
        // About a quarter of the files are also cut short, possibly to nothing.
        bytes.resize(random() % 4 == 0 ? random() % bytes.size() : bytes.size());
        BFB image;
        if (Load(bytes, image)) { // everything else must then work too
            ++loaded;
            BFB half;
            // Rounding up keeps a side of one pixel from becoming zero.
            image.SubSamplePixels(half, (image.GetWidth() + 1) / 2, (image.GetHeight() + 1) / 2);
            image.FadeMipLevels();
            image.ConvertToTrueColor(false);
        }
    }
    BFLog::Create(BFLog::kMain);
    // Both outcomes must occur often enough, or the damage would be too heavy or too light to test
    // anything.
    EXPECT_GT(loaded, 50);
    EXPECT_LT(loaded, 550);
}

} // namespace
