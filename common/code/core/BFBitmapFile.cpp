/*
 * Turns a picture in memory into a 24-bit bitmap. Both setters go through Copy, which clips the
 * rectangle, sizes the rows and lets a small converter write three bytes for each pixel. The rows
 * are kept with the padding the file format needs, so WriteBin only adds the headers and reverses
 * the row order.
 */
#include "common/code/core/BFBitmapFile.h"

#include "common/code/core/BFBinaryStream.h"

#include <algorithm>

template <class Convert>
void BFBitmapFile::Copy(std::span<const std::uint8_t> pixels, std::uint32_t width, std::uint32_t height,
                        std::uint32_t stride, const Rectangle* rectangle, std::uint32_t pixelSize,
                        Convert convert)
{
    const auto [left, right, top, bottom] = rectangle ? *rectangle : Rectangle{0, width, 0, height};
    // Right and bottom are exclusive and are clipped to the picture. With a width of 6, left 1 and
    // right 99 give 5 columns; a rectangle wholly outside gives 0 instead of wrapping below zero.
    mWidth = std::max(std::min(width, right), left) - left;
    mHeight = std::max(std::min(height, bottom), top) - top;
    // GetRowSize depends on mWidth, so the width must be set first. The zeros remain as padding.
    mRows.assign(std::size_t(GetRowSize()) * mHeight, 0);
    for (std::uint32_t y = 0; y < mHeight; ++y) {
        std::uint8_t* to = &mRows[std::size_t(y) * GetRowSize()];
        for (std::uint32_t x = 0; x < mWidth; ++x, to += 3) {
            // Coordinates are clipped to width and height only: the caller must pass enough bytes
            // for them at this stride.
            convert(&pixels[std::size_t(top + y) * stride + std::size_t(left + x) * pixelSize], to);
        }
    }
}

void BFBitmapFile::SetFromPixels(std::span<const std::uint8_t> pixels, std::uint32_t width,
                                 std::uint32_t height, std::uint32_t stride, const Rectangle* rectangle)
{
    Copy(pixels, width, height, stride, rectangle, 4,
         [](const std::uint8_t* from, std::uint8_t* to) { std::copy_n(from, 3, to); });
}

void BFBitmapFile::SetFromPixels565(std::span<const std::uint8_t> pixels, std::uint32_t width,
                                    std::uint32_t height, std::uint32_t stride, const Rectangle* rectangle)
{
    Copy(pixels, width, height, stride, rectangle, 2, [](const std::uint8_t* from, std::uint8_t* to) {
        // Low byte first, with blue in the lowest 5 bits, then 6 of green and 5 of red. Each moves
        // to the top of its byte and the low bits stay zero, so a full blue of 31 becomes 248.
        const int word = from[0] | from[1] << 8;
        to[0] = std::uint8_t(word << 3);
        to[1] = std::uint8_t(word >> 3 & 252);
        to[2] = std::uint8_t(word >> 8 & 248);
    });
}

int BFBitmapFile::WriteBin(std::ostream& out) const
{
    if (!out.good()) {
        return 1;
    }
    constexpr std::uint32_t kHeadersSize = 54;
    constexpr std::uint32_t kPixelsPerMetre = 4740;
    // The row size includes the padding: 5 pixels are 15 bytes, stored as 16.
    const std::uint32_t imageSize = GetRowSize() * mHeight;
    out << "BM";
    for (const std::uint32_t field : {kHeadersSize + imageSize, 0u, kHeadersSize}) {
        WriteBytes(out, field);
    }
    for (const std::uint32_t field : {40u, mWidth, mHeight}) { // size of the second header
        WriteBytes(out, field);
    }
    WriteBytes(out, std::uint16_t(1)); // planes
    WriteBytes(out, std::uint16_t(24));
    for (const std::uint32_t field : {0u, imageSize, kPixelsPerMetre, kPixelsPerMetre, 0u, 0u}) {
        WriteBytes(out, field);
    }
    // The decrement is part of the test, so the unsigned counter ends after row 0 and an empty
    // picture writes no rows.
    for (std::uint32_t y = mHeight; y-- > 0;) { // the bottom row comes first
        const std::uint8_t* row = &mRows[std::size_t(y) * GetRowSize()];
        out.write(reinterpret_cast<const char*>(row), GetRowSize());
    }
    return 0;
}
