/*
 * Loads an image from a .bfb stream whose layout depends on its version number. LoadFile opens the
 * file, and ReadBinary fills a temporary image through ReadHeader, ReadBody and ReadLevels,
 * replacing the current one only when all of them succeed. The header has to come first, because
 * it settles the pixel format from which the later sizes are computed. Read errors collect in the
 * stream state and are tested at the end of each stage.
 */
#include "common/code/core/BFB.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFErrorRecord.h"
#include "platform/os/Files.h"

#include <fstream>

namespace {

constexpr std::uint32_t kNewestVersion = 10;
constexpr std::uint32_t kMipSettingsVersion = 500; // the newest version plus mip settings
constexpr std::uint32_t kLargestSide = 65535;
constexpr std::uint32_t kMostLevels = 16; // enough for the largest side

// The buffer must already hold at least count bytes.
void ReadInto(std::istream& in, BFB::Bytes& bytes, std::uint64_t count)
{
    in.read(reinterpret_cast<char*>(bytes.data()), std::streamsize(count));
}

} // namespace

bool BFB::LoadFile(const BFString& path)
{
    mPath = path;
    std::ifstream in(FindRealPath(path.GetText()), std::ios::binary);
    if (!ReadBinary(in)) {
        BFErrorRecord("BFB::LoadFile") << "Cannot read " << path << '\n';
        return false;
    }
    return true;
}

bool BFB::ReadBinary(std::istream& in)
{
    if (!in.good()) {
        return false;
    }
    BFB image;
    // ReadBody looks for "darkmap" in the path, so the temporary image needs it before reading.
    image.mPath = mPath;
    if (!image.ReadHeader(in)) {
        BFErrorRecord("BFB::ReadBinary") << "Error reading bfb header.\n";
        return false;
    }
    if (!image.ReadBody(in)) {
        return false;
    }
    *this = std::move(image);
    return true;
}

bool BFB::ReadHeader(std::istream& in)
{
    ReadBytes(in, mVersion);
    ReadBytes(in, mWidth);
    ReadBytes(in, mHeight);
    if (mVersion > kNewestVersion && mVersion != kMipSettingsVersion) {
        return false;
    }
    // Unused fields still have to be consumed, or everything after them would be read from the
    // wrong position.
    if (mVersion == 0) {
        ReadBytes<std::uint32_t>(in); // not used
    }
    bool isIndexed = false;
    if (mVersion >= 7) {
        isIndexed = ReadBytes<std::uint8_t>(in) != 0;
        const auto bits = ReadBytes<std::uint32_t>(in);
        mBitsPerIndex = isIndexed ? bits : 0;
        mPaletteHasAlpha = ReadBytes<std::uint8_t>(in) != 0;
        ReadBytes<std::uint8_t>(in); // not used
    }
    const auto [red, green, blue, alpha] = ReadBytes<std::array<int, 4>>(in);
    if (mVersion >= 9) {
        ReadBytes<std::uint32_t>(in); // not used
        ReadBytes(in, mCompression);
    }
    // The index width and the compression must be known by now, since both decide which format the
    // channel bits select.
    SetPixelFormat(red, green, blue, alpha);
    // Subtracting 1 makes a side of 0 wrap to the largest number, so one comparison accepts
    // exactly 1 to 65535. An indexed image with 0 bits per index is rejected too.
    return in && mFormat != Format::Unknown && isIndexed == (mBitsPerIndex != 0) &&
           mWidth - 1 < kLargestSide && mHeight - 1 < kLargestSide;
}

void BFB::SetPixelFormat(int red, int green, int blue, int alpha)
{
    mChannelBits = {red, green, blue, alpha};
    mFormat = Format::Unknown;
    // For compressed images the kind alone selects the format; the channel bits are only kept for
    // Decompress.
    if (IsCompressed()) {
        if (mCompression >= 0 && mCompression <= 4 && mBitsPerIndex == 0) {
            mFormat = Format(int(Format::BC0) + mCompression);
        }
        return;
    }
    for (Format format = Format::R5G6B5; format < Format::BC0; format = Format(int(format) + 1)) {
        const BFPixelLayout& layout = GetLayout(format);
        if (layout.bitsPerIndex == mBitsPerIndex && layout.channelBits == mChannelBits) {
            mFormat = format;
        }
    }
}

std::uint64_t BFB::GetPixelDataSize(std::uint32_t width, std::uint32_t height) const
{
    // Widening first prevents overflow: 65535 x 65535 pixels of 32 bits exceed 32-bit arithmetic.
    // Dividing last keeps 4-bit pixels right: 4 x 4 of them take 8 bytes.
    return std::uint64_t(width) * height * GetLayout(mFormat).bitsPerPixel / 8;
}

void BFB::FreePixels()
{
    mPalette = {};
    // One empty level remains because GetPixels reads level 0 unconditionally.
    mLevels = std::vector<Bytes>(1);
}

bool BFB::ReadBody(std::istream& in)
{
    const std::uint64_t pixelSize = GetPixelDataSize(mWidth, mHeight);
    // There is one entry per possible index: 4-byte entries with 8-bit indices take 4 << 8 = 1024
    // bytes.
    const std::uint64_t paletteSize =
        mBitsPerIndex == 0 ? 0
                           : (GetLayout(GetLayout(mFormat).entryFormat).bitsPerPixel / 8) << mBitsPerIndex;
    if (paletteSize + pixelSize > CountBytesLeft(in)) {
        return false; // damaged sizes must not cause a huge allocation
    }
    mPalette.resize(paletteSize);
    ReadInto(in, mPalette, paletteSize);
    mLevels[0] = MakeBuffer(mWidth, mHeight);
    ReadInto(in, mLevels[0], pixelSize);
    if (mVersion >= 10) {
        in.ignore(std::streamsize(4) * ReadCount(in, 4)); // not used
    }
    if (mVersion >= 2) {
        mProperties.ReadBin(in, mVersion);
    }
    // These defaults must be set before the stored settings are read over them.
    mMipSettings.mFilterKind = mPath.Contains("darkmap") ? 7 : 3;
    if (mProperties.mFlags[Properties::kHasMipLevels]) {
        mMipSettings.mLevelCount = std::uint8_t(mProperties.mMipLevelCount);
    }
    if (mVersion == kMipSettingsVersion) {
        // The block states its own size, so shorter and longer ones both work: of 5 bytes 3 are
        // read and 2 skipped, while a block of 2 leaves mThird at 128. The order of the fields in
        // MipSettings is therefore part of the file format.
        const std::uint32_t size = ReadCount(in, 1);
        const std::uint32_t known = std::min(size, std::uint32_t(sizeof(MipSettings)));
        in.read(reinterpret_cast<char*>(&mMipSettings), known);
        in.ignore(size - known);
    }
    return in && ReadLevels(in);
}

bool BFB::ReadLevels(std::istream& in)
{
    // A reference, so that the number set by CountMipLevels is seen below.
    std::uint32_t& count = mProperties.mMipLevelCount;
    if (count == 0 && mProperties.mFlags[Properties::kHasMipLevels]) {
        CountMipLevels();
    }
    if (count > kMostLevels) {
        return false;
    }
    std::uint64_t size = GetPixelDataSize(mWidth, mHeight);
    std::uint64_t bytesLeft = CountBytesLeft(in);
    for (std::uint32_t level = 1; level <= count; ++level) {
        // An image of 5 x 5 one-byte pixels stores 25 / 4 = 6 bytes for level 1, although 2 x 2
        // pixels need only 4.
        size /= 4;
        if (size > bytesLeft) { // the oldest files have no mip levels
            mLevels.resize(1);
            GenerateMipMaps();
            // Generation may make fewer levels than the file announced, or none.
            count = GetLevelCount();
            return true;
        }
        bytesLeft -= size;
        Bytes& pixels = mLevels.emplace_back(MakeBuffer(GetLevelWidth(level), GetLevelHeight(level)));
        pixels.resize(std::max<std::uint64_t>(pixels.size(), size)); // the file does not round odd sides down
        ReadInto(in, pixels, size);
    }
    return !in.fail();
}
