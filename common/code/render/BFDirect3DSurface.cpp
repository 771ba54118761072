#include "common/code/render/BFDirect3DSurface.h"

#include "common/code/core/BFFileSystem.h"
#include "common/code/core/BFTextureCodec.h"
#include "common/code/render/BFDirect3DRenderer.h"
#include "common/code/scene/view/BFSurfaceManager.h"
#include "common/code/scene/view/BFTextureMemoryManager.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cassert>
#include <cstring>

namespace {

using Bytes = std::vector<std::uint8_t>;

bool IsBlocks(gfx::Format format)
{
    return format >= gfx::Format::DXT1 && format <= gfx::Format::DXT5;
}

gfx::Format FindDeviceFormat(BFPixelFormat format)
{
    using enum gfx::Format;
    static constexpr gfx::Format kFormats[] = {R5G6B5,  A1R5G5B5, A4R4G4B4, X8R8G8B8, A8R8G8B8,
                                               Default, P8,       Default,  P8,       DXT1,
                                               DXT2,    DXT3,     DXT4,     DXT5,     Default};
    return kFormats[int(format)];
}

// Images store channels in the order of their format's name, the device in reverse order.
Bytes ConvertToDevice(std::span<const std::uint8_t> pixels, BFPixelFormat format)
{
    if (format == BFPixelFormat::A8R8G8B8) {
        Bytes words(pixels.size());
        for (std::size_t i = 0; i + 4 <= pixels.size(); i += 4) {
            std::uint32_t word;
            std::memcpy(&word, &pixels[i], 4);
            word = __builtin_bswap32(word);
            std::memcpy(&words[i], &word, 4);
        }
        return words;
    }
    if (format == BFPixelFormat::R8G8B8) {
        Bytes words(pixels.size() / 3 * 4);
        const std::uint8_t* pixel = pixels.data();
        for (std::uint8_t *word = words.data(), *end = word + words.size(); word != end;
             word += 4, pixel += 3) {
            word[0] = pixel[2];
            word[1] = pixel[1];
            word[2] = pixel[0];
            word[3] = 255;
        }
        return words;
    }
    return Bytes(pixels.begin(), pixels.end());
}

Bytes Compress(Bytes& words, std::uint32_t width, std::uint32_t height, gfx::Format format)
{
    const bool isSmall = format == gfx::Format::DXT1;
    Bytes blocks(std::size_t(width + 3) / 4 * ((height + 3) / 4) * (isSmall ? 8 : 16));
    const BFTextureCodecDesc source = {width, height, width * 4, BFTextureCodecDesc::Format::Pixels, words};
    const BFTextureCodecDesc destination = {
        width, height, 0, isSmall ? BFTextureCodecDesc::Format::DXT1 : BFTextureCodecDesc::Format::DXT5,
        blocks};
    BFTextureCodec::Convert(source, destination);
    return blocks;
}

} // namespace

std::uint32_t BFDirect3DSurface::GetLargestSide() const
{
    return std::uint32_t(mRenderer.GetDevice().GetCaps().maxTextureSize);
}

void BFDirect3DSurface::ChooseFormat()
{
    const BFPixelFormat format = mImages[0].GetFormat();
    const bool isMixed =
        std::ranges::any_of(mImages, [format](const BFB& image) { return image.GetFormat() != format; });
    const std::uint32_t bitsPerIndex = GetLayout(format).bitsPerIndex;
    if (isMixed || bitsPerIndex == 4 || (bitsPerIndex != 0 && Has(kCube))) { // at most one 8-bit palette
        for (BFB& image : mImages) {
            image.ConvertToTrueColor(isMixed);
        }
    }
    mFormat = FindDeviceFormat(mImages[0].GetFormat());
    mPalette.clear();
    if (mFormat == Format::P8) {
        const std::span<const std::uint8_t> palette = mImages[0].GetPalette();
        const BFPixelFormat entry = GetLayout(format).entryFormat;
        for (std::size_t i = 0; i < palette.size(); i += GetLayout(entry).bitsPerPixel / 8) {
            const auto [alpha, blue, green, red] = DecodePixel(entry, &palette[i]);
            mPalette.push_back(std::uint32_t(alpha << 24 | red << 16 | green << 8 | blue));
        }
    }
    // Compression would damage text and lookup tables.
    const bool mayLose = mType == BFPerformanceType::Level || mType == BFPerformanceType::Character;
    SetFlag(kCompressed, mayLose && mRenderer.CompressesTextures() &&
                             (mFormat == Format::A8R8G8B8 || mFormat == Format::X8R8G8B8));
    if (Has(kCompressed)) {
        mFormat = mFormat == Format::X8R8G8B8 ? Format::DXT1 : Format::DXT5;
    }
}

// Falls back from a mod's damaged file to the game's own, then to the default image.
bool BFDirect3DSurface::LoadImageOrFallBack(std::size_t face)
{
    const BFString& path = mPaths[face];
    if (LoadImage(path, face)) {
        return true;
    }
    const BFString own = BFFileSystem::Get().FindOwnFile(path, "");
    return (!own.IsEmpty() && own != path && LoadImage(own, face)) ||
           (!Has(kCube) && LoadImage(mRenderer.GetSurfaceManager().GetDefaultFile(), face));
}

bool BFDirect3DSurface::LoadImages()
{
    const BFSurfaceManager& manager = mRenderer.GetSurfaceManager();
    mImages.resize(mPaths.size());
    for (std::size_t face = 0; face < mPaths.size(); ++face) {
        if (!LoadImageOrFallBack(face)) {
            return false;
        }
        BFB& image = mImages[face];
        const BFSurfaceManager::Detail& detail = manager.GetDetail(mType);
        const bool isAbove = image.GetProperties().mDetail > detail.threshold;
        if (std::has_single_bit(image.GetWidth()) && std::has_single_bit(image.GetHeight())) {
            image.SubSample(isAbove ? detail.whenAbove : detail.otherwise);
        }
        if (Has(kCube)) {
            const std::uint32_t side = std::min(mImages[0].GetWidth(), mImages[0].GetHeight());
            image.SubSamplePixels(image, side, side);
        }
    }
    mWidth = mImages[0].GetWidth();
    mHeight = mImages[0].GetHeight();
    const BFBProperties& info = GetImageInfo();
    SetFlag(kHasMipLevels, info.mFlags[BFBProperties::kHasMipLevels]);
    SetFlag(kBlends, info.mFlags[BFBProperties::kBlends]);
    SetFlag(kTestsAlpha, info.mFlags[BFBProperties::kTestsAlpha]);
    ChooseFormat();
    return true;
}

bool BFDirect3DSurface::CreateSystemCopy()
{
    const bool hasPixels = !mImages[0].GetPixels().empty();
    if (Has(kHasNoFile) && !hasPixels) {
        for (std::size_t face = 0; face < GetFaceCount(); ++face) {
            for (std::uint32_t level = 0; level < mLevelCount; ++level) {
                const std::size_t pixels =
                    std::size_t(std::max(1u, mWidth >> level)) * std::max(1u, mHeight >> level);
                mLevels.emplace_back(pixels * GetBitsPerPixel() / 8);
            }
        }
        return true;
    }
    if (!hasPixels && !LoadImages()) {
        return false;
    }
    GetSizeCategory();
    if (!Has(kFadesMipLevels)) { // otherwise EnableMipMaps has set the level count
        mLevelCount = Has(kHasMipLevels) ? mImages[0].GetLevelCount() + 1 : 1;
    }
    mLevels.resize(GetFaceCount() * mLevelCount);
    UploadImages();
    return true;
}

void BFDirect3DSurface::UploadLevel(std::uint32_t level, std::size_t face)
{
    const BFB& image = mImages[face];
    Bytes pixels = ConvertToDevice(image.GetLevel(level), image.GetFormat());
    GetLevel(level, face) = !Has(kCompressed) ? std::move(pixels)
                                              : Compress(pixels, std::max(1u, mWidth >> level),
                                                         std::max(1u, mHeight >> level), mFormat);
}

gfx::Result BFDirect3DSurface::CreateVideoCopy()
{
    return mRenderer.GetDevice().CreateTexture({.format = mFormat,
                                                .width = int(mWidth),
                                                .height = int(mHeight),
                                                .depth = int(mDepth),
                                                .levels = int(mLevelCount),
                                                .shape = Has(kCube)     ? gfx::Shape::Cube
                                                         : Has(kVolume) ? gfx::Shape::Volume
                                                                        : gfx::Shape::Flat,
                                                .target = Has(kRenderTarget)},
                                               mTexture);
}

void BFDirect3DSurface::TakeVideoCopy(BFSurface& other)
{
    mTexture = std::move(static_cast<BFDirect3DSurface&>(other).mTexture);
}

void BFDirect3DSurface::ReleaseVideoCopy()
{
    mRenderer.ForgetTarget(*mTexture);
    mTexture.reset();
}

void BFDirect3DSurface::UploadSystemCopy()
{
    if (mLevels.empty()) {
        return; // render targets have no system copy
    }
    if (mFormat == Format::P8) {
        std::array<std::uint32_t, 256> palette{};
        std::ranges::copy(mPalette, palette.begin());
        mRenderer.GetDevice().SetPalette(*mTexture, palette);
    }
    for (std::size_t face = 0; face < GetFaceCount(); ++face) {
        for (std::uint32_t level = 0; level < mLevelCount; ++level) {
            Write(level, face);
        }
    }
    if (!mRenderer.GetCaps().hasCard && !Has(kHasNoFile)) {
        ReleaseSystemCopy(); // the driver's copy is in system memory, too
    }
}

void BFDirect3DSurface::Write(std::uint32_t level, std::size_t face)
{
    const Bytes& pixels = GetLevel(level, face);
    const std::uint32_t height = std::max(1u, mHeight >> level);
    const std::size_t rows = IsBlocks(mFormat) ? (height + 3) / 4 : height;
    mRenderer.GetDevice().Write(*mTexture, int(level), int(face), pixels.data(), pixels.size() / rows);
}

void BFDirect3DSurface::SetPixels(std::uint32_t level, std::size_t face, std::span<const std::uint8_t> pixels)
{
    if (mLevels.empty()) {
        CreateSystemCopy();
    }
    assert(pixels.size() == GetLevel(level, face).size());
    GetLevel(level, face).assign(pixels.begin(), pixels.end());
    if (mTexture) {
        Write(level, face);
    }
}

BFColor BFDirect3DSurface::GetPixel(std::uint32_t x, std::uint32_t y)
{
    if (!mRenderer.GetTextureMemory().EnsureSystemCopy(*this) || mLevels.empty()) {
        return {0, 0, 0, 0};
    }
    assert(x < mWidth && y < mHeight);
    const std::size_t size = GetBitsPerPixel() / 8;
    std::uint32_t value = 0;
    std::memcpy(&value, &mLevels[0][(std::size_t(y) * mWidth + x) * size], std::min(size, sizeof value));
    return ValueToColor(value);
}
