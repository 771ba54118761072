#pragma once

#include <cstdint>
#include <iosfwd>
#include <span>
#include <vector>

// A picture to be written as a 24-bit .bmp file.
class BFBitmapFile {
public:
    struct Rectangle {
        std::uint32_t left, right, top, bottom;
    };

    // Copies 4-byte pixels (blue, green, red, unused), or only those in the rectangle.
    void SetFromPixels(std::span<const std::uint8_t> pixels, std::uint32_t width, std::uint32_t height,
                       std::uint32_t stride, const Rectangle* rectangle = nullptr);
    void SetFromPixels565(std::span<const std::uint8_t> pixels, std::uint32_t width, std::uint32_t height,
                          std::uint32_t stride, const Rectangle* rectangle = nullptr);

    std::uint32_t GetWidth() const { return mWidth; }
    std::uint32_t GetHeight() const { return mHeight; }
    std::span<const std::uint8_t> GetRow(std::uint32_t y) const // 0 is the top; blue, green, red
    {
        return std::span(mRows).subspan(std::size_t(y) * GetRowSize(), std::size_t(mWidth) * 3);
    }

    int WriteBin(std::ostream& out) const; // 0, or 1 if the stream had already failed

private:
    template <class Convert>
    void Copy(std::span<const std::uint8_t> pixels, std::uint32_t width, std::uint32_t height,
              std::uint32_t stride, const Rectangle* rectangle, std::uint32_t pixelSize, Convert convert);
    std::uint32_t GetRowSize() const { return (mWidth * 24 + 31) / 32 * 4; }

    std::uint32_t mWidth = 0;
    std::uint32_t mHeight = 0;
    std::vector<std::uint8_t> mRows; // top row first, each padded with zeros
};
