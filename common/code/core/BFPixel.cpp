/*
 * Describes the pixel formats and converts single pixels between their stored bytes and BFPixel,
 * which has 8 bits per channel. Narrower colour channels correspond to the high bits: decoding
 * leaves the low bits 0 and encoding cuts them off. A decoded pixel therefore encodes to the same
 * bytes again, while encoding first can lose detail.
 */
#include "common/code/core/BFPixel.h"

#include <cassert>

const BFPixelLayout& GetLayout(BFPixelFormat format)
{
    using enum BFPixelFormat;
    // Indexed by the value of BFPixelFormat, so the rows must keep the order of the enum.
    static constexpr BFPixelLayout kLayouts[] = {
        {16, 0, R5G6B5, {5, 6, 5, 0}},
        {16, 0, A1R5G5B5, {5, 5, 5, 1}},
        {16, 0, A4R4G4B4, {4, 4, 4, 4}},
        {24, 0, R8G8B8, {8, 8, 8, 0}},
        {32, 0, A8R8G8B8, {8, 8, 8, 8}},
        {4, 4, A1R5G5B5, {5, 5, 5, 1}},
        {8, 8, A1R5G5B5, {5, 5, 5, 1}},
        {4, 4, A8R8G8B8, {8, 8, 8, 8}},
        {8, 8, A8R8G8B8, {8, 8, 8, 8}},
        {4, 0, Unknown, {}},
        {8, 0, Unknown, {}},
        {8, 0, Unknown, {}},
        {8, 0, Unknown, {}},
        {8, 0, Unknown, {}},
        {0, 0, Unknown, {}},
    };
    return kLayouts[int(format)];
}

BFPixel DecodePixel(BFPixelFormat format, const std::uint8_t* bytes)
{
    const int word = bytes[0] | bytes[1] << 8;
    // Moves a channel so that its highest bit becomes bit 7. In R5G6B5, the word 0xF800 gives red
    // (0xF800 >> 8) & 0xF8 = 248, not 255.
    const auto bits = [word](int shift, int mask) { // a negative shift moves to the left
        return std::uint8_t((shift < 0 ? word << -shift : word >> shift) & mask);
    };
    switch (format) {
    case BFPixelFormat::R5G6B5:
        return {255, bits(-3, 0xF8), bits(3, 0xFC), bits(8, 0xF8)};
    case BFPixelFormat::A1R5G5B5:
        return {std::uint8_t(word & 0x8000 ? 255 : 0), bits(-3, 0xF8), bits(2, 0xF8), bits(7, 0xF8)};
    case BFPixelFormat::A4R4G4B4:
        return {bits(8, 0xF0), bits(-4, 0xF0), bits(0, 0xF0), bits(4, 0xF0)};
    case BFPixelFormat::R8G8B8:
        return {255, bytes[2], bytes[1], bytes[0]};
    case BFPixelFormat::A8R8G8B8:
        return {bytes[0], bytes[3], bytes[2], bytes[1]};
    default:
        assert(false && "not a true-colour format");
        return {};
    }
}

void EncodePixel(BFPixelFormat format, BFPixel pixel, std::uint8_t* bytes)
{
    const auto setWord = [bytes](int word) {
        bytes[0] = std::uint8_t(word);
        bytes[1] = std::uint8_t(word >> 8);
    };
    // The names bind to the members of BFPixel by position, so they must follow its order.
    const auto [alpha, blue, green, red] = pixel;
    switch (format) {
    case BFPixelFormat::R5G6B5:
        // Red 255, green 128 and blue 0 give 0xF800 | 0x400 = 0xFC00, stored as 0x00, 0xFC.
        return setWord((red & 0xF8) << 8 | (green & 0xFC) << 3 | blue >> 3);
    case BFPixelFormat::A1R5G5B5:
        // Any alpha but 0 sets the single bit, and decodes as 255.
        return setWord((alpha ? 0x8000 : 0) | (red & 0xF8) << 7 | (green & 0xF8) << 2 | blue >> 3);
    case BFPixelFormat::A4R4G4B4:
        return setWord((alpha & 0xF0) << 8 | (red & 0xF0) << 4 | (green & 0xF0) | blue >> 4);
    case BFPixelFormat::R8G8B8:
        bytes[0] = red, bytes[1] = green, bytes[2] = blue;
        return;
    case BFPixelFormat::A8R8G8B8:
        bytes[0] = alpha, bytes[1] = red, bytes[2] = green, bytes[3] = blue;
        return;
    default:
        assert(false && "not a true-colour format");
    }
}
