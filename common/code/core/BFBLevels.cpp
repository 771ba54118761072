// Mip levels, resizing and block compression of images.
#include "common/code/core/BFB.h"

#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFImageResampler.h"
#include "common/code/core/BFTextureCodec.h"

#include <bit>
#include <cmath>

namespace {

// Enlarges an image by repeating pixels.
std::vector<BFPixel> Enlarge(std::span<const BFPixel> pixels, std::uint32_t width, std::uint32_t height,
                             std::uint32_t newWidth, std::uint32_t newHeight)
{
    std::vector<BFPixel> enlarged;
    enlarged.reserve(std::size_t(newWidth) * newHeight);
    for (std::size_t y = 0; y < newHeight; ++y) {
        // Dividing before multiplying by width makes the offset land on the start of a row. Along
        // a row, going from 2 to 5 pixels picks 0, 0, 0, 1, 1.
        const auto row = pixels.subspan(y * height / newHeight * width, width);
        for (std::size_t x = 0; x < newWidth; ++x) {
            enlarged.push_back(row[x * width / newWidth]);
        }
    }
    return enlarged;
}

} // namespace

bool BFB::CanHalve() const
{
    // Zero has no single bit set, so an empty image cannot be halved either.
    return std::has_single_bit(mWidth) && std::has_single_bit(mHeight);
}

void BFB::CountMipLevels() // down to 8 pixels on the shorter side
{
    const std::uint32_t shorter = std::min(mWidth, mHeight);
    // A shorter side of 64 has 6 trailing zero bits and gets 3 levels: 32, 16 and 8. Without the
    // test for more than 8, a side of 4 would give 2 - 3 and wrap around.
    mProperties.mMipLevelCount = CanHalve() && shorter > 8 ? std::uint32_t(std::countr_zero(shorter)) - 3 : 0;
    mProperties.mFlags[Properties::kHasMipLevels] = CanHalve();
}

// Compresses only the smaller levels again: the image itself would lose quality.
void BFB::ChangeCompressedLevels(void (BFB::*change)())
{
    // The change runs on an uncompressed copy, so the functions that call this one do not end up
    // here again. If decompression fails, nothing changes.
    BFB plain = *this;
    if (plain.Decompress()) {
        (plain.*change)();
        plain.Compress(mCompression);
        // Compress has packed every level of the copy, so the original blocks of level 0 replace
        // the repacked ones only now.
        plain.mLevels[0] = std::move(mLevels[0]);
        mLevels = std::move(plain.mLevels);
    }
}

void BFB::GenerateMipMaps()
{
    if (!mProperties.mFlags[Properties::kHasMipLevels]) {
        return;
    }
    // This comes before the check of the sides because counting also clears the flag of an image
    // that cannot be halved.
    if (mProperties.mMipLevelCount == 0) {
        CountMipLevels();
    }
    if (!CanHalve() || mLevels[0].empty()) {
        return;
    }
    if (IsCompressed()) {
        ChangeCompressedLevels(&BFB::GenerateMipMaps);
        return;
    }
    // Every level is resized from the whole image and not from the level before it, so rounding
    // errors do not add up.
    const std::vector<BFPixel> whole = Unpack(0);
    mLevels.resize(1);
    for (std::uint32_t level = 1; level <= mProperties.mMipLevelCount; ++level) {
        const std::uint32_t width = GetLevelWidth(level);
        const std::uint32_t height = GetLevelHeight(level);
        std::vector<BFPixel> smaller(std::size_t(width) * height);
        BFImageResampler().Resize(whole, mWidth, mHeight, smaller, width, height);
        mLevels.push_back(Pack(smaller, width, height));
    }
}

void BFB::FadeMipLevels()
{
    if (IsCompressed()) {
        ChangeCompressedLevels(&BFB::FadeMipLevels);
        return;
    }
    for (std::uint32_t level = 1; level < mLevels.size(); ++level) {
        const float weight = float(level * level);
        std::vector<BFPixel> pixels = Unpack(level);
        for (BFPixel& pixel : pixels) {
            // Only red is read, and the result goes into all four channels. The weight of mid-grey
            // grows with the square of the level: black and white become 64 and 191 on level 1,
            // but 102 and 153 on level 2.
            const float value = (float(pixel.red) / 255 + weight / 2) / (weight + 1);
            const auto grey = std::uint8_t(std::lround(value * 255)); // value stays between 0 and 1
            pixel = {grey, grey, grey, grey};
        }
        mLevels[level] = Pack(pixels, GetLevelWidth(level), GetLevelHeight(level));
    }
}

bool BFB::SubSample(std::uint32_t levels)
{
    if (levels == 0) {
        return true;
    }
    if (GetLevelCount() > 0) {
        // The limit leaves at least one level to become the new image. Dropping 2 of 3 levels from
        // 256 x 128 gives 64 x 32 with one smaller level, and no pixel is resampled.
        levels = std::min(levels, GetLevelCount());
        mWidth = GetLevelWidth(levels);
        mHeight = GetLevelHeight(levels);
        mLevels.erase(mLevels.begin(), mLevels.begin() + levels);
        mProperties.mMipLevelCount = GetLevelCount();
        return true;
    }
    if (!CanHalve()) {
        BFErrorRecord("BFB::SubSample")
            << mPath << ", cannot generate mip maps for non-power of two image.\n";
        return false;
    }
    std::uint32_t halvings = 0;
    // The shorter side is never halved below 8: asking for 5 levels at 64 stops after 3 halvings.
    while (halvings < levels && std::min(mWidth, mHeight) >> halvings >= 16) {
        ++halvings;
    }
    return SubSamplePixels(*this, mWidth >> halvings, mHeight >> halvings);
}

bool BFB::SubSamplePixels(BFB& target, std::uint32_t width, std::uint32_t height)
{
    if (width == 0 || height == 0) {
        return false;
    }
    // Two 4-bit indices share a byte.
    if (mBitsPerIndex == 4 && (width % 2 != 0 || height % 2 != 0)) {
        BFErrorRecord("BFB::SubSamplePixels")
            << "Can't sub-sample to non-even dimension in 4bit indexed format.\n";
        return false;
    }
    // Working on a copy allows the target to be this image, and leaves the target untouched on
    // failure.
    BFB result = *this;
    if (!result.Decompress()) {
        return false;
    }
    const std::vector<BFPixel> pixels = result.Unpack(0);
    // One side may grow while the other shrinks; Enlarge then skips pixels along the shrinking
    // side.
    if (width > mWidth || height > mHeight) {
        result.SetPixels(Enlarge(pixels, mWidth, mHeight, width, height), width, height);
    } else {
        std::vector<BFPixel> smaller(std::size_t(width) * height);
        BFImageResampler().Resize(pixels, mWidth, mHeight, smaller, width, height);
        result.SetPixels(smaller, width, height);
        // The smaller levels must exist before compression, which packs whatever levels it finds.
        result.GenerateMipMaps();
    }
    if (IsCompressed()) {
        result.Compress(mCompression);
        // Compress sets 8 bits for every channel. The former bits are put back because Decompress
        // chooses its format by them.
        result.mChannelBits = mChannelBits;
    }
    target = std::move(result);
    return true;
}

bool BFB::SubSampleToSquare()
{
    // The shorter side is rounded down to a power of two, so 300 x 200 becomes 128 x 128 and the
    // proportions are lost. A side of 0 stays 0 and is refused by SubSamplePixels.
    const std::uint32_t side = std::bit_floor(std::min(mWidth, mHeight));
    return SubSamplePixels(*this, side, side);
}

bool BFB::Compress(int kind)
{
    using CodecFormat = BFTextureCodecDesc::Format;
    const bool isKnown = kind == 0 || kind == 2 || kind == 4;
    if (!isKnown || IsCompressed() || mBitsPerIndex != 0 || mLevels[0].empty()) {
        return false;
    }
    // The levels are unpacked from this image while the copy receives the blocks, so a codec error
    // halfway leaves the image as it was.
    BFB blocks = *this;
    // SetPixelFormat looks at the compression, so it has to be set first.
    blocks.mCompression = kind;
    blocks.SetPixelFormat(8, 8, 8, 8);
    for (std::uint32_t level = 0; level < mLevels.size(); ++level) {
        const std::uint32_t width = GetLevelWidth(level);
        const std::uint32_t height = GetLevelHeight(level);
        Bytes pixels;
        pixels.reserve(std::size_t(width) * height * 4);
        // The codec is given blue, green, red, alpha, while BFPixel starts with alpha.
        for (const auto [alpha, blue, green, red] : Unpack(level)) {
            pixels.insert(pixels.end(), {blue, green, red, alpha});
        }
        blocks.mLevels[level] = blocks.MakeBuffer(width, height);
        const BFTextureCodecDesc source = {width, height, width * 4, CodecFormat::Pixels, pixels};
        // Kinds 0, 2 and 4 become codec formats 3, 4 and 5.
        const BFTextureCodecDesc destination = {width, height, 0, CodecFormat(3 + kind / 2),
                                                blocks.mLevels[level]};
        if (BFTextureCodec::Convert(source, destination) != 0) {
            return false;
        }
    }
    *this = std::move(blocks);
    return true;
}

bool BFB::Decompress()
{
    if (mLevels[0].empty()) {
        return false;
    }
    if (!IsCompressed()) {
        return true;
    }
    // These are the fallbacks when the stored channel bits fit no allowed format. Kinds other than
    // 0 accept only A8R8G8B8, so one with the channel bits of R8G8B8 still decodes to A4R4G4B4.
    Format format = mCompression == 0 ? Format::R5G6B5 : Format::A4R4G4B4;
    for (const Format wanted : {Format::A1R5G5B5, Format::R8G8B8, Format::A8R8G8B8}) {
        if (GetLayout(wanted).channelBits == mChannelBits &&
            (mCompression == 0 || wanted == Format::A8R8G8B8)) {
            format = wanted;
        }
    }
    auto* const decode = mCompression == 0   ? BFDecodeDXT1
                         : mCompression == 2 ? BFDecodeDXT3
                         : mCompression == 4 ? BFDecodeDXT5
                                             : nullptr;
    // Kinds 1 and 3 can be loaded but have no decoder; they leave here before anything is changed.
    if (!decode) {
        return false;
    }
    SetTrueColor(format);
    for (std::uint32_t level = 0; level < mLevels.size(); ++level) {
        const std::uint32_t width = GetLevelWidth(level);
        const std::uint32_t height = GetLevelHeight(level);
        // Decoding needs a separate buffer, since the blocks are still being read while pixels are
        // written.
        Bytes pixels = MakeBuffer(width, height);
        decode(mLevels[level], pixels, format, width, height);
        mLevels[level] = std::move(pixels);
    }
    return true;
}
