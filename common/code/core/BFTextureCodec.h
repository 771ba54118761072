#pragma once

#include "common/code/core/BFPixel.h"

#include <span>

struct BFTextureCodecDesc {
    enum class Format { Pixels = 0, DXT1 = 3, DXT3 = 4, DXT5 = 5 }; // pixels: blue, green, red, alpha

    std::uint32_t mWidth = 0;
    std::uint32_t mHeight = 0;
    std::uint32_t mPitch = 0; // bytes from one row of pixels to the next
    Format mFormat = Format::Pixels;
    std::span<std::uint8_t> mData;
};

// Compresses pixels into the 4 x 4 blocks that graphics cards read.
class BFTextureCodec {
public:
    static constexpr int kBadSource = 4;
    static constexpr int kBadDestination = 5;

    // 0 on success.
    static int Convert(const BFTextureCodecDesc& source, const BFTextureCodecDesc& destination);
};

// Decompress blocks into pixels of a true-colour format.
void BFDecodeDXT1(std::span<const std::uint8_t> blocks, std::span<std::uint8_t> pixels, BFPixelFormat format,
                  std::uint32_t width, std::uint32_t height);
void BFDecodeDXT3(std::span<const std::uint8_t> blocks, std::span<std::uint8_t> pixels, BFPixelFormat format,
                  std::uint32_t width, std::uint32_t height);
void BFDecodeDXT5(std::span<const std::uint8_t> blocks, std::span<std::uint8_t> pixels, BFPixelFormat format,
                  std::uint32_t width, std::uint32_t height);
