// Conversions between image formats and the working format.
#include "common/code/core/BFB.h"

#include <bit>
#include <cassert>
#include <unordered_map>

namespace {

// The palette entry of each colour found so far, so that each is searched for only once.
using BFColorHash = std::unordered_map<std::uint32_t, std::uint8_t>;

// The squared distance over all four channels, alpha counting as much as a colour. The channels
// are promoted to int, so differences may be negative, and the largest result, 4 * 255 * 255 =
// 260100, fits easily. The root isn't needed for finding a minimum.
int GetDistance(BFPixel a, BFPixel b)
{
    const int red = a.red - b.red;
    const int green = a.green - b.green;
    const int blue = a.blue - b.blue;
    const int alpha = a.alpha - b.alpha;
    return red * red + green * green + blue * blue + alpha * alpha;
}

std::uint8_t FindNearest(std::span<const BFPixel> palette, BFPixel color)
{
    // The first of several equally near entries wins, so duplicate colours in a palette resolve to
    // the lowest index.
    const auto nearest =
        std::ranges::min_element(palette, {}, [color](BFPixel entry) { return GetDistance(entry, color); });
    // An empty palette gives 0. The cast keeps the index intact as long as the palette has at most
    // 256 entries.
    return nearest == palette.end() ? 0 : std::uint8_t(nearest - palette.begin());
}

} // namespace

// Expands the stored palette bytes into working pixels. The entry count follows from the byte
// count: 32 bytes of 16-bit entries are 16 colours.
std::vector<BFPixel> BFB::DecodePalette() const
{
    const Format format = GetLayout(mFormat).entryFormat;
    const std::size_t entrySize = GetLayout(format).bitsPerPixel / 8;
    std::vector<BFPixel> colors(mPalette.size() / entrySize);
    for (std::size_t i = 0; i < colors.size(); ++i) {
        colors[i] = DecodePixel(format, &mPalette[i * entrySize]);
    }
    return colors;
}

// Expands one level to 32-bit pixels, either directly or through the palette. The caller passes
// the size of that level, and the bytes must cover it, as they are read without a check.
std::vector<BFPixel> BFB::ConvertTo32(std::span<const std::uint8_t> pixels, std::uint32_t width,
                                      std::uint32_t height) const
{
    assert(!IsCompressed());
    std::vector<BFPixel> converted(std::size_t(width) * height);
    if (mBitsPerIndex == 0) {
        const std::size_t pixelSize = GetLayout(mFormat).bitsPerPixel / 8;
        for (std::size_t i = 0; i < converted.size(); ++i) {
            converted[i] = DecodePixel(mFormat, &pixels[i * pixelSize]);
        }
        return converted;
    }
    const std::vector<BFPixel> palette = DecodePalette();
    for (std::size_t i = 0; i < converted.size(); ++i) {
        // Two 4-bit indices share a byte, the earlier pixel in the low half: 0x21 yields index 1
        // and then 2. Rows aren't padded, so with an odd width a row can start in the middle of a
        // byte.
        const int index = mBitsPerIndex == 8 ? pixels[i] : pixels[i / 2] >> (i % 2 * 4) & 15;
        converted[i] = palette[std::size_t(index)];
    }
    return converted;
}

// The reverse of ConvertTo32. The destination must already have the size that MakeBuffer gives for
// this width and height.
void BFB::ConvertFrom32(std::span<const BFPixel> pixels, std::span<std::uint8_t> destination,
                        std::uint32_t width, std::uint32_t height) const
{
    assert(!IsCompressed());
    pixels = pixels.first(std::size_t(width) * height);
    if (mBitsPerIndex == 0) {
        const std::size_t pixelSize = GetLayout(mFormat).bitsPerPixel / 8;
        for (std::size_t i = 0; i < pixels.size(); ++i) {
            ::EncodePixel(mFormat, pixels[i], &destination[i * pixelSize]);
        }
        return;
    }
    const std::vector<BFPixel> palette = DecodePalette();
    // With one alpha bit, partial alpha counts as opaque. This is settled before the search;
    // otherwise alpha 9 would lie nearer to a clear entry than to an opaque one.
    const bool alphaIsOneBit = GetLayout(mFormat).entryFormat == Format::A1R5G5B5;
    BFColorHash matched;
    for (std::size_t i = 0; i < pixels.size(); ++i) {
        BFPixel color = pixels[i];
        if (alphaIsOneBit && color.alpha != 0) {
            color.alpha = 255;
        }
        // Inserts the colour if it is new, so the palette is searched once for each distinct
        // colour and not for each pixel.
        const auto [match, isNew] = matched.try_emplace(std::bit_cast<std::uint32_t>(color));
        if (isNew) {
            match->second = FindNearest(palette, color);
        }
        if (mBitsPerIndex == 8) {
            destination[i] = match->second;
        } else if (i % 2 == 0) {
            // The even pixel overwrites the whole byte and the odd one adds the high half. Old
            // contents of the destination therefore don't matter, but the pixels must be written
            // in ascending order.
            destination[i / 2] = match->second;
        } else {
            destination[i / 2] = std::uint8_t(destination[i / 2] | match->second << 4);
        }
    }
}

std::uint8_t BFB::FindNearestPaletteEntry(BFPixel color) const
{
    // This decodes the palette on each call, which is why ConvertFrom32 decodes it once and
    // searches it directly.
    return FindNearest(DecodePalette(), color);
}

BFPixel BFB::GetPixel(std::uint32_t x, std::uint32_t y) const
{
    assert(!IsCompressed() && x < mWidth && y < mHeight);
    const std::size_t position = std::size_t(y) * mWidth + x;
    const BFPixelLayout& layout = GetLayout(mFormat);
    // In a format without a palette this is also the size of a pixel, as its use just below shows.
    const std::size_t entrySize = GetLayout(layout.entryFormat).bitsPerPixel / 8;
    if (mBitsPerIndex == 0) {
        return DecodePixel(mFormat, &mLevels[0][position * entrySize]);
    }
    const int index =
        mBitsPerIndex == 8 ? mLevels[0][position] : mLevels[0][position / 2] >> (position % 2 * 4) & 15;
    return DecodePixel(layout.entryFormat, &mPalette[std::size_t(index) * entrySize]);
}

std::uint32_t BFB::EncodePixel(BFPixel pixel) const
{
    // Formats with fewer than four bytes leave the rest zero, so equal pixels give equal numbers.
    std::array<std::uint8_t, 4> bytes = {};
    ::EncodePixel(mFormat, pixel, bytes.data());
    return std::bit_cast<std::uint32_t>(bytes);
}

BFB::Bytes BFB::MakeBuffer(std::uint32_t width, std::uint32_t height) const
{
    if (IsCompressed()) { // whole blocks, also at the edges
        const std::size_t blockSize = mFormat == Format::BC0 ? 8 : 16;
        // A partly filled block still takes its full size: 5 x 5 pixels need 2 x 2 blocks.
        return Bytes(std::size_t((width + 3) / 4) * ((height + 3) / 4) * blockSize);
    }
    // Rounds up to a whole byte: three 4-bit pixels are 12 bits and take two bytes.
    return Bytes((std::size_t(width) * height * GetLayout(mFormat).bitsPerPixel + 7) / 8);
}

BFB::Bytes BFB::Pack(std::span<const BFPixel> pixels, std::uint32_t width, std::uint32_t height) const
{
    Bytes packed = MakeBuffer(width, height);
    ConvertFrom32(pixels, packed, width, height);
    return packed;
}

std::vector<BFPixel> BFB::Unpack(std::uint32_t level) const
{
    return ConvertTo32(mLevels[level], GetLevelWidth(level), GetLevelHeight(level));
}

// Switches the image to a format without palette or compression. Callers follow it with SetPixels,
// so that the stored bytes match the new format.
void BFB::SetTrueColor(Format format)
{
    const auto [red, green, blue, alpha] = GetLayout(format).channelBits;
    mBitsPerIndex = 0;
    mCompression = kUncompressed;
    SetPixelFormat(red, green, blue, alpha);
}

void BFB::SetFromPixels(std::span<const std::uint8_t> pixels, std::uint32_t width, std::uint32_t height,
                        std::uint32_t bytesPerPixel, Format format)
{
    assert(bytesPerPixel == 3 || bytesPerPixel == 4);
    std::vector<BFPixel> working(std::size_t(width) * height);
    for (std::size_t i = 0; i < working.size(); ++i) {
        const auto pixel = pixels.subspan(i * bytesPerPixel, bytesPerPixel);
        const auto color = pixel.last(3);
        // Three-byte input has no alpha and becomes opaque.
        working[i] = {bytesPerPixel == 4 ? pixel[0] : std::uint8_t(255), color[0], color[1], color[2]};
    }
    SetTrueColor(format);
    // SetPixels packs into the format set just before and drops the smaller levels, so the levels
    // are generated last.
    SetPixels(working, width, height);
    GenerateMipMaps();
}

void BFB::ConvertToTrueColor(bool forceAlpha)
{
    // Unpack can't read compressed blocks, so they are expanded first; if that fails, nothing is
    // converted.
    if (!Decompress()) {
        return;
    }
    // The pixels and the alpha question must be settled before SetTrueColor, which replaces the
    // format that both depend on.
    const std::vector<BFPixel> working = Unpack(0);
    const bool hasAlpha = mBitsPerIndex != 0 ? mPaletteHasAlpha : mChannelBits[3] != 0;
    SetTrueColor(hasAlpha || forceAlpha ? Format::A8R8G8B8 : Format::R8G8B8);
    SetPixels(working, mWidth, mHeight);
    GenerateMipMaps();
}

// Uses the format that is already set, and drops the smaller levels.
void BFB::SetPixels(std::span<const BFPixel> pixels, std::uint32_t width, std::uint32_t height)
{
    if (mBitsPerIndex == 0) {
        // An indexed format keeps its palette, since Pack below needs it to find the indices.
        mPalette = {};
    }
    if (width != mWidth || height != mHeight) {
        mProperties.mMipLevelCount = 0; // the new size has its own count
    }
    mWidth = width;
    mHeight = height;
    mLevels = {Pack(pixels, width, height)};
}
