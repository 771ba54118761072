#include "common/code/core/BFTextureCodec.h"

#include <algorithm>
#include <cassert>
#include <utility>

namespace {

using Format = BFTextureCodecDesc::Format;
using Block = std::array<BFPixel, 16>; // row by row

// A block starts with 8 bytes of alpha, except in DXT1. Then come two colours as R5G6B5 words, and 2 bits per
// pixel that choose one of them or a mixture.

std::uint64_t ReadBits(const std::uint8_t* bytes, int count)
{
    std::uint64_t bits = 0;
    for (int i = count; i-- > 0;) {
        bits = bits << 8 | bytes[i];
    }
    return bits;
}

void WriteBits(std::uint8_t* bytes, int count, std::uint64_t bits)
{
    for (int i = 0; i < count; ++i) {
        bytes[i] = std::uint8_t(bits >> (8 * i));
    }
}

std::uint32_t ToWord(BFPixel color)
{
    const auto round = [](int value, int largest) { return std::uint32_t((value * largest + 127) / 255); };
    return round(color.red, 31) << 11 | round(color.green, 63) << 5 | round(color.blue, 31);
}

BFPixel FromWord(std::uint32_t word)
{
    const auto widen = [](std::uint32_t value, int bits) { // the largest value becomes 255
        return std::uint8_t(value << (8 - bits) | value >> (2 * bits - 8));
    };
    return {255, widen(word & 31, 5), widen(word >> 5 & 63, 6), widen(word >> 11, 5)};
}

BFPixel Mix(BFPixel a, BFPixel b, int partsOfA, int partsOfB)
{
    const auto mix = [partsOfA, partsOfB](int x, int y) {
        return std::uint8_t((partsOfA * x + partsOfB * y) / (partsOfA + partsOfB));
    };
    return {255, mix(a.blue, b.blue), mix(a.green, b.green), mix(a.red, b.red)};
}

// In DXT1, the order of the two words determines whether the last of the four colours is transparent.
std::array<BFPixel, 4> MakeColors(std::uint32_t first, std::uint32_t second, bool isDXT1)
{
    const BFPixel a = FromWord(first);
    const BFPixel b = FromWord(second);
    if (isDXT1 && first <= second) {
        return {a, b, Mix(a, b, 1, 1), BFPixel()};
    }
    return {a, b, Mix(a, b, 2, 1), Mix(a, b, 1, 2)};
}

// The alpha values of the 3-bit codes in a DXT5 block.
std::array<int, 8> MakeAlphas(int first, int second)
{
    std::array<int, 8> alphas = {first, second, 0, 0, 0, 0, 0, 255};
    const int steps = first > second ? 7 : 5;
    for (int i = 1; i < steps; ++i) {
        alphas[std::size_t(i) + 1] = ((steps - i) * first + i * second) / steps;
    }
    return alphas;
}

int GetColorDistance(BFPixel a, BFPixel b)
{
    const int red = a.red - b.red;
    const int green = a.green - b.green;
    const int blue = a.blue - b.blue;
    return red * red + green * green + blue * blue;
}

void EncodeColors(const Block& block, bool isDXT1, std::uint8_t* bytes)
{
    const auto isTransparent = [isDXT1](BFPixel pixel) { return isDXT1 && pixel.alpha < 128; };
    // The two colours that are farthest apart become the end points; the others lie between them.
    const auto start = std::ranges::find_if_not(block, isTransparent);
    std::pair<BFPixel, BFPixel> ends;
    if (start != block.end()) {
        ends = {*start, *start};
    }
    int farthest = 0;
    for (auto a = start; a != block.end(); ++a) {
        for (auto b = a + 1; b != block.end(); ++b) {
            const int distance = GetColorDistance(*a, *b);
            if (distance > farthest && !isTransparent(*a) && !isTransparent(*b)) {
                farthest = distance;
                ends = {*a, *b};
            }
        }
    }
    std::uint32_t first = ToWord(ends.first);
    std::uint32_t second = ToWord(ends.second);
    const bool hasTransparent = std::ranges::any_of(block, isTransparent);
    if ((first < second) != hasTransparent) {
        std::swap(first, second);
    }
    const std::array<BFPixel, 4> colors = MakeColors(first, second, isDXT1);
    const auto end = colors.end() - (colors[3].alpha == 0);
    std::uint64_t codes = 0;
    for (std::size_t i = 0; i < block.size(); ++i) {
        const BFPixel pixel = block[i];
        const auto nearest = std::ranges::min_element(
            colors.begin(), end, {}, [pixel](BFPixel color) { return GetColorDistance(color, pixel); });
        codes |= std::uint64_t(isTransparent(pixel) ? 3 : nearest - colors.begin()) << (2 * i);
    }
    WriteBits(bytes, 2, first);
    WriteBits(bytes + 2, 2, second);
    WriteBits(bytes + 4, 4, codes);
}

void DecodeColors(const std::uint8_t* bytes, bool isDXT1, Block& block)
{
    const auto colors =
        MakeColors(std::uint32_t(ReadBits(bytes, 2)), std::uint32_t(ReadBits(bytes + 2, 2)), isDXT1);
    const std::uint64_t codes = ReadBits(bytes + 4, 4);
    for (std::size_t i = 0; i < block.size(); ++i) {
        block[i] = colors[codes >> (2 * i) & 3];
    }
}

void EncodeAlpha(const Block& block, Format format, std::uint8_t* bytes)
{
    std::uint64_t codes = 0;
    if (format == Format::DXT3) { // 4 bits per pixel
        for (std::size_t i = 0; i < block.size(); ++i) {
            codes |= std::uint64_t((block[i].alpha * 15 + 127) / 255) << (4 * i);
        }
        WriteBits(bytes, 8, codes);
        return;
    }
    const auto [lowest, highest] = std::ranges::minmax(block, {}, &BFPixel::alpha);
    const std::array<int, 8> alphas = MakeAlphas(highest.alpha, lowest.alpha);
    for (std::size_t i = 0; i < block.size(); ++i) {
        const int alpha = block[i].alpha;
        const auto nearest =
            std::ranges::min_element(alphas, {}, [alpha](int value) { return std::abs(value - alpha); });
        codes |= std::uint64_t(nearest - alphas.begin()) << (3 * i);
    }
    WriteBits(bytes, 1, highest.alpha);
    WriteBits(bytes + 1, 1, lowest.alpha);
    WriteBits(bytes + 2, 6, codes);
}

void DecodeAlpha(const std::uint8_t* bytes, Format format, Block& block)
{
    if (format == Format::DXT3) {
        const std::uint64_t codes = ReadBits(bytes, 8);
        for (std::size_t i = 0; i < block.size(); ++i) {
            block[i].alpha = std::uint8_t((codes >> (4 * i) & 15) * 17);
        }
        return;
    }
    const std::array<int, 8> alphas = MakeAlphas(bytes[0], bytes[1]);
    const std::uint64_t codes = ReadBits(bytes + 2, 6);
    for (std::size_t i = 0; i < block.size(); ++i) {
        block[i].alpha = std::uint8_t(alphas[codes >> (3 * i) & 7]);
    }
}

std::size_t GetBlockSize(Format format)
{
    return format == Format::DXT1 ? 8 : 16;
}

std::size_t GetBlocksSize(Format format, std::uint32_t width, std::uint32_t height)
{
    return std::size_t((width + 3) / 4) * ((height + 3) / 4) * GetBlockSize(format);
}

void Decode(std::span<const std::uint8_t> blocks, Format format, std::span<std::uint8_t> pixels,
            BFPixelFormat pixelFormat, std::uint32_t width, std::uint32_t height)
{
    assert(blocks.size() >= GetBlocksSize(format, width, height));
    const std::size_t pixelSize = GetLayout(pixelFormat).bitsPerPixel / 8;
    const std::uint8_t* bytes = blocks.data();
    for (std::uint32_t top = 0; top < height; top += 4) {
        for (std::uint32_t left = 0; left < width; left += 4, bytes += GetBlockSize(format)) {
            Block block;
            DecodeColors(bytes + GetBlockSize(format) - 8, format == Format::DXT1, block);
            if (format != Format::DXT1) {
                DecodeAlpha(bytes, format, block);
            }
            for (std::uint32_t y = top; y < std::min(top + 4, height); ++y) {
                for (std::uint32_t x = left; x < std::min(left + 4, width); ++x) {
                    EncodePixel(pixelFormat, block[(y - top) * 4 + x - left],
                                &pixels[(std::size_t(y) * width + x) * pixelSize]);
                }
            }
        }
    }
}

} // namespace

int BFTextureCodec::Convert(const BFTextureCodecDesc& source, const BFTextureCodecDesc& destination)
{
    const auto [width, height, pitch, sourceFormat, pixels] = source;
    const Format format = destination.mFormat;
    if (sourceFormat != Format::Pixels || width == 0 || height == 0 || pitch < width * 4 ||
        pixels.size() < std::size_t(pitch) * height) {
        return kBadSource;
    }
    if (format == Format::Pixels || destination.mWidth != width || destination.mHeight != height ||
        destination.mData.size() < GetBlocksSize(format, width, height)) {
        return kBadDestination;
    }
    std::uint8_t* bytes = destination.mData.data();
    for (std::uint32_t top = 0; top < height; top += 4) {
        for (std::uint32_t left = 0; left < width; left += 4, bytes += GetBlockSize(format)) {
            Block block;
            for (std::uint32_t i = 0; i < 16; ++i) { // past the edge, the last pixel is repeated
                const std::uint32_t x = std::min(left + i % 4, width - 1);
                const std::uint32_t y = std::min(top + i / 4, height - 1);
                const auto pixel = pixels.subspan(std::size_t(y) * pitch + std::size_t(x) * 4, 4);
                block[i] = {pixel[3], pixel[0], pixel[1], pixel[2]};
            }
            if (format != Format::DXT1) {
                EncodeAlpha(block, format, bytes);
            }
            EncodeColors(block, format == Format::DXT1, bytes + GetBlockSize(format) - 8);
        }
    }
    return 0;
}

void BFDecodeDXT1(std::span<const std::uint8_t> blocks, std::span<std::uint8_t> pixels, BFPixelFormat format,
                  std::uint32_t width, std::uint32_t height)
{
    Decode(blocks, Format::DXT1, pixels, format, width, height);
}

void BFDecodeDXT3(std::span<const std::uint8_t> blocks, std::span<std::uint8_t> pixels, BFPixelFormat format,
                  std::uint32_t width, std::uint32_t height)
{
    Decode(blocks, Format::DXT3, pixels, format, width, height);
}

void BFDecodeDXT5(std::span<const std::uint8_t> blocks, std::span<std::uint8_t> pixels, BFPixelFormat format,
                  std::uint32_t width, std::uint32_t height)
{
    Decode(blocks, Format::DXT5, pixels, format, width, height);
}
