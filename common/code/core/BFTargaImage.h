#pragma once

#include <cstdint>
#include <iosfwd>
#include <span>
#include <vector>

// A 32-bit Targa picture: writes the pixels of a surface to a file, or reads a file for BFB::SetFromPixels.
class BFTargaImage {
public:
    void SetFromPixels(std::span<const std::uint8_t> pixels, std::uint32_t width, std::uint32_t height,
                       std::uint32_t stride); // bytes blue, green, red, alpha
    void Write(std::ostream& out) const;
    bool Read(std::istream& in); // 32-bit true colour only, plain or run-length encoded

    std::uint32_t GetWidth() const { return mWidth; }
    std::uint32_t GetHeight() const { return mHeight; }
    std::span<const std::uint8_t> GetPixels() const { return mPixels; } // ABGR bytes, top row first

private:
    std::uint32_t mWidth = 0;
    std::uint32_t mHeight = 0;
    std::vector<std::uint8_t> mPixels;
};
