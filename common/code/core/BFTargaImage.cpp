#include "common/code/core/BFTargaImage.h"

#include "common/code/core/BFBinaryStream.h"

#include <algorithm>
#include <array>

namespace {

constexpr std::uint8_t kTrueColor = 2; // image types
constexpr std::uint8_t kRunLengthEncoded = 8;
constexpr std::uint8_t kTopRowFirst = 32; // a bit of the descriptor

struct Header {
    std::uint8_t identifierLength = 0;
    std::uint8_t colorMapType = 0;
    std::uint8_t imageType = kTrueColor;
    std::array<std::uint8_t, 2> colorMapStart = {}; // bytes, as words would be misaligned
    std::array<std::uint8_t, 2> colorMapLength = {};
    std::uint8_t colorMapEntryBits = 0;
    std::uint16_t xOrigin = 0;
    std::uint16_t yOrigin = 0;
    std::uint16_t width = 0;
    std::uint16_t height = 0;
    std::uint8_t bitsPerPixel = 32;
    std::uint8_t descriptor = kTopRowFirst;
};
static_assert(sizeof(Header) == 18);

using FilePixel = std::array<std::uint8_t, 4>; // blue, green, red, alpha

} // namespace

void BFTargaImage::SetFromPixels(std::span<const std::uint8_t> pixels, std::uint32_t width,
                                 std::uint32_t height, std::uint32_t stride)
{
    mWidth = width;
    mHeight = height;
    mPixels.clear();
    mPixels.reserve(std::size_t(width) * height * 4);
    for (std::uint32_t y = 0; y < height; ++y) {
        for (std::uint32_t x = 0; x < width; ++x) {
            const auto pixel = pixels.subspan(std::size_t(y) * stride + std::size_t(x) * 4, 4);
            mPixels.insert(mPixels.end(), {pixel[3], pixel[0], pixel[1], pixel[2]});
        }
    }
}

void BFTargaImage::Write(std::ostream& out) const
{
    Header header;
    header.width = std::uint16_t(mWidth);
    header.height = std::uint16_t(mHeight);
    WriteBytes(out, header);
    for (std::size_t i = 0; i < mPixels.size(); i += 4) {
        WriteBytes(out, FilePixel{mPixels[i + 1], mPixels[i + 2], mPixels[i + 3], mPixels[i]});
    }
}

bool BFTargaImage::Read(std::istream& in)
{
    const auto header = ReadBytes<Header>(in);
    const bool isEncoded = header.imageType == (kTrueColor | kRunLengthEncoded);
    if (!in || header.colorMapType > 1 || header.bitsPerPixel != 32 || header.descriptor > 63 ||
        (header.imageType != kTrueColor && !isEncoded)) {
        return false;
    }
    in.ignore(header.identifierLength);
    if (header.colorMapType == 1) { // skipped: true colour doesn't need the map
        const int start = header.colorMapStart[0] | header.colorMapStart[1] << 8;
        const int length = header.colorMapLength[0] | header.colorMapLength[1] << 8;
        if (start != 0 || length == 0 || length > 256) {
            return false;
        }
        in.ignore(length * ((header.colorMapEntryBits + 7) / 8));
    }
    const std::size_t count = std::size_t(header.width) * header.height;
    const std::uint64_t smallestSize = isEncoded ? (count + 127) / 128 * 5 : count * 4; // 128 pixels a packet
    if (CountBytesLeft(in) < smallestSize) {
        return false;
    }

    std::vector<std::uint8_t> pixels(count * 4);
    FilePixel pixel = {};
    int packetLeft = 0;
    bool isRun = false;
    for (std::size_t i = 0; i < count; ++i) { // packets may continue in the next row
        bool isNew = !isRun;
        if (isEncoded && packetLeft-- == 0) {
            const auto packet = ReadBytes<std::uint8_t>(in);
            packetLeft = packet & 127;
            isRun = packet > 127;
            isNew = true;
        }
        if (isNew) {
            ReadBytes(in, pixel);
        }
        const std::size_t row = i / header.width;
        const std::size_t y = header.descriptor & kTopRowFirst ? row : header.height - 1 - row;
        const auto [blue, green, red, alpha] = pixel;
        const std::array<std::uint8_t, 4> working = {alpha, blue, green, red};
        std::ranges::copy(working, &pixels[(y * header.width + i % header.width) * 4]);
    }
    if (!in) {
        return false;
    }
    mWidth = header.width;
    mHeight = header.height;
    mPixels = std::move(pixels);
    return true;
}
