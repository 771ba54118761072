#include "common/code/scene/view/BFSurface.h"

#include "common/code/core/BFErrorRecord.h"
#include "common/code/scene/view/BFRenderer.h"
#include "common/code/scene/view/BFSurfaceManager.h"
#include "common/code/scene/view/BFTextureMemoryManager.h"

#include <bit>
#include <utility>

namespace {

constexpr std::uint32_t kLargestFileTexture = 4096; // pixels on a side

} // namespace

BFSurface::BFSurface(BFSurfaceManager& manager) : mId(manager.mNextId++), mManager(&manager)
{
    manager.mSurfaces.insert(this);
}

BFSurface::~BFSurface()
{
    if (mManager) {
        mManager->mSurfaces.erase(this);
    }
}

void BFSurface::Recycle()
{
    if (mManager) {
        mManager->Forget(*this);
    }
    delete this;
}

bool BFSurface::IsBlendFormat() const
{
    using enum Format;
    return mFormat == A8R8G8B8 || (mFormat >= A1R5G5B5 && mFormat <= P8) ||
           (mFormat >= DXT2 && mFormat <= A8);
}

std::uint32_t BFSurface::GetBitsPerPixel() const
{
    using enum Format;
    switch (mFormat) {
    case P4:
    case DXT1:
        return 4;
    case P8:
    case DXT2:
    case DXT3:
    case DXT4:
    case DXT5:
    case A8:
        return 8;
    case R5G6B5:
    case A1R5G5B5:
    case A4R4G4B4:
    case V8U8:
    case D16:
        return 16;
    case R8G8B8:
        return 24;
    case A16B16G16R16:
    case A16B16G16R16F:
        return 64;
    case Default:
        return 0;
    default:
        return 32;
    }
}

std::uint32_t BFSurface::GetByteSize() const
{
    std::uint32_t level = std::uint32_t(std::uint64_t(mWidth) * mHeight * GetBitsPerPixel() / 8);
    std::uint32_t size = level;
    for (std::uint32_t i = 1; i < mLevelCount; ++i) {
        level /= 4;
        size += level;
    }
    return Has(kCube) ? size * 6 : size;
}

std::uint32_t BFSurface::EnableMipMaps()
{
    SetFlag(kHasMipLevels);
    SetFlag(kFadesMipLevels);
    mLevelCount = std::max(1u, std::uint32_t(std::bit_width(std::min(mWidth, mHeight))) - 1);
    return GetByteSize();
}

bool BFSurface::LoadImage(const BFString& path, std::size_t face)
{
    BFB image;
    if (!image.LoadFile(path)) {
        return false;
    }
    std::uint32_t width = image.GetWidth(), height = image.GetHeight();
    while (std::max(width, height) > GetLargestSide()) {
        width /= 2;
        height /= 2;
    }
    if (width != image.GetWidth() && !image.SubSamplePixels(image, width, height)) {
        return false;
    }
    mImages[face] = std::move(image);
    return true;
}

void BFSurface::ReplaceImage(BFB image)
{
    if (!image.SubSamplePixels(image, mWidth, mHeight)) {
        return;
    }
    mImages[0] = std::move(image);
    SetFlag(kHasNoFile); // its file would restore the old image
    BFRenderer::Get()->GetTextureMemory().Release(*this);
    ChooseFormat();
}

std::uint32_t BFSurface::GetSizeCategory()
{
    const bool isPowerOfTwo = std::has_single_bit(mWidth) && std::has_single_bit(mHeight);
    if (!Has(kHasNoFile) && !Has(kRenderTarget) && !mImages[0].GetPixels().empty() &&
        (!isPowerOfTwo || std::max(mWidth, mHeight) > kLargestFileTexture)) {
        const std::uint32_t side = std::min(std::bit_floor(std::min(mWidth, mHeight)), kLargestFileTexture);
        for (BFB& image : mImages) {
            image.SubSamplePixels(image, side, side);
        }
        mWidth = mHeight = side;
    }
    std::uint32_t category = 2, size = 1;
    for (; size < mWidth; size *= 2) {
        ++category;
    }
    for (std::uint32_t step = 2; size < mHeight; ++step) { // fewer steps for surfaces much taller than wide
        ++category;
        size <<= step;
    }
    return std::min(Has(kCompressed) ? category | 2 : category, 31u);
}

void BFSurface::UploadImages()
{
    if (Has(kVolume)) {
        return;
    }
    for (std::size_t face = 0; face < mImages.size(); ++face) {
        BFB& image = mImages[face];
        if (mLevelCount > 1 && image.GetLevelCount() != mLevelCount - 1) {
            image.GetProperties().mFlags[BFBProperties::kHasMipLevels] = 1;
            image.GetProperties().mMipLevelCount = mLevelCount - 1;
            image.GenerateMipMaps();
        }
        if (Has(kFadesMipLevels)) {
            image.FadeMipLevels();
        }
        mLevelCount = std::min(mLevelCount, image.GetLevelCount() + 1); // not every size can be halved
        for (std::uint32_t level = 0; level < mLevelCount; ++level) {
            UploadLevel(level, face);
        }
        image.FreePixels();
    }
}

BFColor BFSurface::ValueToColor(std::uint32_t value) const
{
    const auto makeColor = [](std::uint32_t red, std::uint32_t green, std::uint32_t blue,
                              std::uint32_t alpha) {
        return BFColor{float(red) / 255, float(green) / 255, float(blue) / 255, float(alpha) / 255};
    };
    switch (mFormat) {
    case Format::R8G8B8:
        return makeColor(value >> 16 & 0xFF, value >> 8 & 0xFF, value & 0xFF, 0);
    case Format::P8:
        value = value < mPalette.size() ? mPalette[value] : 0;
        [[fallthrough]];
    case Format::X8R8G8B8:
    case Format::A8R8G8B8:
        return makeColor(value >> 16 & 0xFF, value >> 8 & 0xFF, value & 0xFF, value >> 24);
    case Format::R5G6B5:
        return makeColor(value >> 8 & 0xF8, value >> 3 & 0xFC, value << 3 & 0xF8, 0);
    case Format::A1R5G5B5:
        return makeColor(value >> 7 & 0xF8, value >> 2 & 0xF8, value << 3 & 0xF8, value & 0x8000 ? 255 : 0);
    case Format::A4R4G4B4:
        return makeColor(value >> 4 & 0xF0, value & 0xF0, value << 4 & 0xF0, value >> 8 & 0xF0);
    default:
        BFErrorRecord("BFSurface::ValueToColor", 698) << "Unknown bit depth\n";
        return {0, 0, 0, 0};
    }
}
