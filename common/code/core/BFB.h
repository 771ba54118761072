#pragma once

#include "common/code/core/BFBProperties.h"
#include "common/code/core/BFPixel.h"

#include <algorithm>
#include <span>

// The engine's image: pixels in one of several formats, smaller levels of itself for distant drawing, and
// what the renderer wants to know about the texture. Loaded from .bfb files.
class BFB {
public:
    using Format = BFPixelFormat;
    using Properties = BFBProperties;
    using Bytes = std::vector<std::uint8_t>;
    struct MipSettings {
        std::uint8_t mFilterKind = 3; // 7 for the dark maps of levels
        std::uint8_t mLevelCount = 1;
        std::uint8_t mThird = 128;
    };

    bool LoadFile(const BFString& path);
    bool ReadBinary(std::istream& in); // a failure leaves the image as it was
    bool ReadHeader(std::istream& in);
    void SetPixelFormat(int red, int green, int blue, int alpha); // bits of each channel
    void FreePixels();

    std::uint32_t GetWidth() const { return mWidth; }
    std::uint32_t GetHeight() const { return mHeight; }
    Format GetFormat() const { return mFormat; }
    bool IsCompressed() const { return mCompression != kUncompressed; }
    std::span<const std::uint8_t> GetPixels() const { return mLevels[0]; }
    std::span<const std::uint8_t> GetPalette() const { return mPalette; }
    std::uint64_t GetPixelDataSize(std::uint32_t width, std::uint32_t height) const;
    // Level 0 is the image itself; the count is that of the smaller ones.
    std::uint32_t GetLevelCount() const { return std::uint32_t(mLevels.size()) - 1; }
    std::span<const std::uint8_t> GetLevel(std::uint32_t level) const { return mLevels[level]; }
    Properties& GetProperties() { return mProperties; }
    const Properties& GetProperties() const { return mProperties; }
    const MipSettings& GetMipSettings() const { return mMipSettings; }
    const BFString& GetPath() const { return mPath; }

    // Conversions. Those of pixels need an uncompressed image.
    std::vector<BFPixel> ConvertTo32(std::span<const std::uint8_t> pixels, std::uint32_t width,
                                     std::uint32_t height) const;
    void ConvertFrom32(std::span<const BFPixel> pixels, std::span<std::uint8_t> destination,
                       std::uint32_t width, std::uint32_t height) const;
    std::uint8_t FindNearestPaletteEntry(BFPixel color) const;
    BFPixel GetPixel(std::uint32_t x, std::uint32_t y) const;
    std::uint32_t EncodePixel(BFPixel pixel) const; // its bytes, from the lowest up
    void SetFromPixels(std::span<const std::uint8_t> pixels, std::uint32_t width, std::uint32_t height,
                       std::uint32_t bytesPerPixel, Format format); // blue, green, red, or alpha before them
    void ConvertToTrueColor(bool forceAlpha);

    // Block compression of kind 0 (DXT1), 2 (DXT3) or 4 (DXT5); false for the other kinds.
    bool Compress(int kind);
    bool Decompress();

    // Sizes. All of them keep a compressed image compressed. The target may be this image.
    void GenerateMipMaps();               // as many as the properties say, when they want any
    void FadeMipLevels();                 // towards grey, the smaller the more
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
    std::array<int, 4> mChannelBits = {}; // of a compressed image: those it is decoded to
    int mCompression = kUncompressed;
    Format mFormat = Format::Unknown;
    Properties mProperties;
    MipSettings mMipSettings;
    BFString mPath;
    Bytes mPalette;
    std::vector<Bytes> mLevels = std::vector<Bytes>(1); // level 0 is always there
};
