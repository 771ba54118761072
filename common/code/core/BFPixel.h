#pragma once

#include <array>
#include <cstdint>

// One pixel in the working format that every conversion goes through.
struct BFPixel {
    std::uint8_t alpha = 0;
    std::uint8_t blue = 0;
    std::uint8_t green = 0;
    std::uint8_t red = 0;

    friend bool operator==(const BFPixel&, const BFPixel&) = default;
};

// 16-bit formats are little-endian words with the first channel in the highest bits. 24- and 32-bit formats
// store one byte per channel, in the order given by their names. I formats hold indices of 4 or 8 bits into a
// palette of 2- or 4-byte entries. BC formats hold 4 x 4 blocks: BC0 is DXT1, BC2 is DXT3, BC4 is DXT5.
enum class BFPixelFormat : std::uint8_t {
    R5G6B5,
    A1R5G5B5,
    A4R4G4B4,
    R8G8B8,
    A8R8G8B8,
    I4P16,
    I8P16,
    I4P32,
    I8P32,
    BC0,
    BC1,
    BC2,
    BC3,
    BC4,
    Unknown
};

struct BFPixelLayout {
    std::uint32_t bitsPerPixel;
    std::uint32_t bitsPerIndex;     // 0: no palette
    BFPixelFormat entryFormat;      // format of a pixel or palette entry
    std::array<int, 4> channelBits; // red, green, blue, alpha
};
const BFPixelLayout& GetLayout(BFPixelFormat format);

// For true-colour formats only.
BFPixel DecodePixel(BFPixelFormat format, const std::uint8_t* bytes);
void EncodePixel(BFPixelFormat format, BFPixel pixel, std::uint8_t* bytes);
