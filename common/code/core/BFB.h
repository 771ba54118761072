#pragma once

#include "common/code/core/BFBProperties.h"
#include "common/code/core/BFPixel.h"

#include <algorithm>
#include <span>

// The engine's image: pixels in one of several formats, their mip levels and the texture properties for the
// renderer. Loaded from .bfb files.
class BFB {
public:
    using Format = BFPixelFormat;
    using Properties = BFBProperties;
    using Bytes = std::vector<std::uint8_t>;
    struct MipSettings {
        std::uint8_t mFilterKind = 3; // 7 for dark maps
        std::uint8_t mLevelCount = 1;
        std::uint8_t mThird = 128;
    };

    bool LoadFile(const BFString& path);
    bool ReadBinary(std::istream& in); // leaves the image unchanged on failure
    bool ReadHeader(std::istream& in);
    void SetPixelFormat(int red, int green, int blue, int alpha); // bits per channel
    void FreePixels();

    std::uint32_t GetWidth() const { return mWidth; }
    std::uint32_t GetHeight() const { return mHeight; }
    Format GetFormat() const { return mFormat; }
    bool IsCompressed() const { return mCompression != kUncompressed; }
    std::span<const std::uint8_t> GetPixels() const { return mLevels[0]; }
    std::span<const std::uint8_t> GetPalette() const { return mPalette; }
    std::uint64_t GetPixelDataSize(std::uint32_t width, std::uint32_t height) const;
    // Level 0 is the image itself; GetLevelCount counts only the smaller levels.
    std::uint32_t GetLevelCount() const { return std::uint32_t(mLevels.size()) - 1; }
    std::span<const std::uint8_t> GetLevel(std::uint32_t level) const { return mLevels[level]; }
    Properties& GetProperties() { return mProperties; }
    const Properties& GetProperties() const { return mProperties; }
    const MipSettings& GetMipSettings() const { return mMipSettings; }
    const BFString& GetPath() const { return mPath; }

    // Conversions. All but SetFromPixels and ConvertToTrueColor need an uncompressed image.
    std::vector<BFPixel> ConvertTo32(std::span<const std::uint8_t> pixels, std::uint32_t width,
                                     std::uint32_t height) const;
    void ConvertFrom32(std::span<const BFPixel> pixels, std::span<std::uint8_t> destination,
                       std::uint32_t width, std::uint32_t height) const;
    std::uint8_t FindNearestPaletteEntry(BFPixel color) const;
    BFPixel GetPixel(std::uint32_t x, std::uint32_t y) const;
    std::uint32_t EncodePixel(BFPixel pixel) const; // the encoded bytes, the first in the lowest bits
    void SetFromPixels(std::span<const std::uint8_t> pixels, std::uint32_t width, std::uint32_t height,
                       std::uint32_t bytesPerPixel, Format format); // bytes [alpha,] blue, green, red
    void ConvertToTrueColor(bool forceAlpha);

    // Block compression: kind 0 is DXT1, 2 is DXT3 and 4 is DXT5; Compress returns false for other kinds.
    bool Compress(int kind);
    bool Decompress();

    // Resizing. Compressed images stay compressed. The target may be this image.
    void GenerateMipMaps();               // makes as many levels as the properties ask for
    void FadeMipLevels();                 // fades smaller levels more strongly towards grey
    bool SubSample(std::uint32_t levels); // drops the largest levels
    bool SubSamplePixels(BFB& target, std::uint32_t width, std::uint32_t height);
    bool SubSampleToSquare();

private:
    static constexpr int kUncompressed = -1;

    bool ReadBody(std::istream& in);
    bool ReadLevels(std::istream& in);
    void SetTrueColor(Format format);
    Bytes MakeBuffer(std::uint32_t width, std::uint32_t height) const;
    bool CanHalve() const;
    void CountMipLevels();
    void ChangeCompressedLevels(void (BFB::*change)());
    void SetPixels(std::span<const BFPixel> pixels, std::uint32_t width, std::uint32_t height);
    std::vector<BFPixel> Unpack(std::uint32_t level) const;
    Bytes Pack(std::span<const BFPixel> pixels, std::uint32_t width, std::uint32_t height) const;
    std::vector<BFPixel> DecodePalette() const;

    std::uint32_t GetLevelWidth(std::uint32_t level) const { return std::max(1u, mWidth >> level); }
    std::uint32_t GetLevelHeight(std::uint32_t level) const { return std::max(1u, mHeight >> level); }

    std::uint32_t mVersion = 1;
    std::uint32_t mWidth = 0;
    std::uint32_t mHeight = 0;
    std::uint32_t mBitsPerIndex = 0; // 0: no palette
    bool mPaletteHasAlpha = false;
    std::array<int, 4> mChannelBits = {}; // for a compressed image, the bits after decoding
    int mCompression = kUncompressed;
    Format mFormat = Format::Unknown;
    Properties mProperties;
    MipSettings mMipSettings;
    BFString mPath;
    Bytes mPalette;
    std::vector<Bytes> mLevels = std::vector<Bytes>(1); // level 0 always exists
};
