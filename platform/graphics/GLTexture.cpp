#include "platform/graphics/GLTexture.h"

#include "platform/graphics/GLDevice.h"

#include <algorithm>
#include <cassert>
#include <cstring>

namespace gfx {
namespace {

constexpr GLFormat kFormats[] = {
    {GL_RGB8, GL_BGR, GL_UNSIGNED_BYTE, 24, "rgb1"},                           // R8G8B8
    {GL_RGB8, GL_BGRA, GL_UNSIGNED_BYTE, 32, "rgb1"},                          // X8R8G8B8
    {GL_RGBA8, GL_BGRA, GL_UNSIGNED_BYTE, 32, "rgba"},                         // A8R8G8B8
    {GL_RGB565, GL_RGB, GL_UNSIGNED_SHORT_5_6_5, 16, "rgb1"},                  // R5G6B5
    {GL_RGB5_A1, GL_BGRA, GL_UNSIGNED_SHORT_1_5_5_5_REV, 16, "rgba"},          // A1R5G5B5
    {GL_RGBA4, GL_BGRA, GL_UNSIGNED_SHORT_4_4_4_4_REV, 16, "rgba"},            // A4R4G4B4
    {GL_RGBA8, GL_BGRA, GL_UNSIGNED_BYTE, 8, "rgba"},                          // P8, uploaded as A8R8G8B8
    {0, 0, 0, 0, ""},                                                          // P4
    {GL_RG8_SNORM, GL_RG, GL_BYTE, 16, "rg11"},                                // V8U8
    {GL_RGBA16_SNORM, GL_RGBA, GL_SHORT, 32, "rgb1"},                          // X8L8V8U8, widened
    {GL_COMPRESSED_RGBA_S3TC_DXT1_EXT, 0, 0, 4, "rgba"},                       // DXT1
    {GL_COMPRESSED_RGBA_S3TC_DXT3_EXT, 0, 0, 8, "rgba"},                       // DXT2
    {GL_COMPRESSED_RGBA_S3TC_DXT3_EXT, 0, 0, 8, "rgba"},                       // DXT3
    {GL_COMPRESSED_RGBA_S3TC_DXT5_EXT, 0, 0, 8, "rgba"},                       // DXT4
    {GL_COMPRESSED_RGBA_S3TC_DXT5_EXT, 0, 0, 8, "rgba"},                       // DXT5
    {GL_R8, GL_RED, GL_UNSIGNED_BYTE, 8, "000r"},                              // A8
    {GL_RGB10_A2, GL_BGRA, GL_UNSIGNED_INT_2_10_10_10_REV, 32, "rgba"},        // A2R10G10B10
    {GL_RGBA16, GL_RGBA, GL_UNSIGNED_SHORT, 64, "rgba"},                       // A16B16G16R16
    {GL_RGBA16F, GL_RGBA, GL_HALF_FLOAT, 64, "rgba"},                          // A16B16G16R16F
    {GL_DEPTH24_STENCIL8, GL_DEPTH_STENCIL, GL_UNSIGNED_INT_24_8, 32, "rgba"}, // D24S8
    {GL_R32F, GL_RED, GL_FLOAT, 32, "r111"},                                   // R32F
    {GL_DEPTH_COMPONENT16, GL_DEPTH_COMPONENT, GL_UNSIGNED_SHORT, 16, "rgba"}, // D16
};

constexpr int kBlock = 4; // compressed pixels come in blocks of 4 x 4

int AtLevel(int size, int level)
{
    return std::max(1, size >> level);
}

// Bytes per row and number of rows in one level of one face or slice. Compressed: rows of blocks.
struct Rows {
    std::size_t length, count;
};
Rows GetRows(const TextureDesc& desc, int level)
{
    const GLFormat& format = GetGLFormat(desc.format);
    const auto width = std::size_t(AtLevel(desc.width, level));
    const auto height = std::size_t(AtLevel(desc.height, level));
    if (format.order == 0) {
        return {(width + kBlock - 1) / kBlock * kBlock * kBlock * format.bits / 8,
                (height + kBlock - 1) / kBlock};
    }
    return {width * format.bits / 8, height};
}

std::size_t CountBytes(const TextureDesc& desc)
{
    std::size_t bytes = 0;
    for (int level = 0; level < desc.levels; ++level) {
        const Rows rows = GetRows(desc, level);
        bytes += rows.length * rows.count * std::size_t(AtLevel(desc.depth, level));
    }
    return bytes * (desc.shape == Shape::Cube ? 6 : 1) * std::size_t(std::max(1, desc.samples));
}

GLint GetSwizzle(char channel)
{
    switch (channel) {
    case 'r':
        return GL_RED;
    case 'g':
        return GL_GREEN;
    case 'b':
        return GL_BLUE;
    case 'a':
        return GL_ALPHA;
    case '0':
        return GL_ZERO;
    default:
        return GL_ONE;
    }
}

// Converts signed u and v and unsigned luminance to signed 16-bit numbers.
std::vector<std::int16_t> WidenBumps(const std::uint8_t* pixels, std::size_t count)
{
    std::vector<std::int16_t> wide;
    wide.reserve(count * 4);
    for (; count > 0; --count, pixels += 4) {
        for (const int channel : {0, 1}) {
            wide.push_back(std::int16_t(std::max(-127, int(std::int8_t(pixels[channel]))) * 32767 / 127));
        }
        wide.push_back(std::int16_t(pixels[2] * 32767 / 255));
        wide.push_back(32767);
    }
    return wide;
}

} // namespace

const GLFormat& GetGLFormat(Format format)
{
    static constexpr GLFormat kNone = {0, 0, 0, 0, ""};
    return std::size_t(format) < std::size(kFormats) ? kFormats[std::size_t(format)] : kNone;
}

Result GLTexture::Create(const TextureDesc& desc, std::size_t budget, const GLOwnerRef& owner,
                         std::unique_ptr<GLTexture>& texture)
{
    TextureDesc full = desc;
    if (full.format == Format::Default) {
        full.format = Format::A8R8G8B8;
    }
    if (GetGLFormat(full.format).bits == 0 ||
        std::min({full.width, full.height, full.depth, full.levels}) < 1) {
        return Result::Failed;
    }
    const std::size_t bytes = CountBytes(full);
    if (bytes > budget) {
        return Result::OutOfVideoMemory;
    }
    ForgetGLErrors();
    auto made = std::make_unique<GLTexture>(full, bytes, owner);
    const Result result = GetGLResult(); // too large, too many levels, or unsupported samples
    if (result == Result::Ok) {
        texture = std::move(made);
    }
    return result;
}

GLTexture::GLTexture(const TextureDesc& full, std::size_t bytes, const GLOwnerRef& owner)
    : mOwner(owner), mBytes(bytes)
{
    desc = full;
    mOwner->textureBytes += mBytes;
    Allocate();
    if (desc.format == Format::P8) {
        mPalette.resize(256);
    }
}

GLTexture::~GLTexture()
{
    mOwner->textureBytes -= mBytes;
    if (mOwner->device) {
        mOwner->device->Forget(*this);
        glDeleteTextures(1, &mId);
        glDeleteSync(mDrawn);
    }
}

void GLTexture::Allocate()
{
    const GLFormat& format = GetGLFormat(desc.format);
    if (desc.samples > 0) {
        glCreateTextures(GL_TEXTURE_2D_MULTISAMPLE, 1, &mId);
        glTextureStorage2DMultisample(mId, desc.samples, format.internal, desc.width, desc.height, true);
        return;
    }
    if (desc.shape == Shape::Volume) {
        glCreateTextures(GL_TEXTURE_3D, 1, &mId);
        glTextureStorage3D(mId, desc.levels, format.internal, desc.width, desc.height, desc.depth);
    } else {
        glCreateTextures(desc.shape == Shape::Cube ? GL_TEXTURE_CUBE_MAP : GL_TEXTURE_2D, 1, &mId);
        glTextureStorage2D(mId, desc.levels, format.internal, desc.width, desc.height);
    }
    if (!IsDepth()) {
        GLint swizzle[4];
        std::transform(format.swizzle, format.swizzle + 4, swizzle, GetSwizzle);
        glTextureParameteriv(mId, GL_TEXTURE_SWIZZLE_RGBA, swizzle);
    }
}

void GLTexture::Write(int level, int face, const void* pixels, std::size_t pitch)
{
    assert(level >= 0 && level < desc.levels && face >= 0);
    const Rows rows = GetRows(desc, level);
    const auto* from = static_cast<const std::uint8_t*>(pixels);
    std::vector<std::uint8_t> packed; // OpenGL can't skip padding between rows in every format
    if (pitch != rows.length) {
        packed.resize(rows.length * rows.count);
        for (std::size_t row = 0; row < rows.count; ++row) {
            std::memcpy(packed.data() + row * rows.length, from + row * pitch, rows.length);
        }
        from = packed.data();
    }
    const Part part{level, face};
    if (desc.format == Format::P8) {
        mIndices[part].assign(from, from + rows.length * rows.count);
        UploadIndices(part);
    } else if (desc.format == Format::X8L8V8U8) {
        Upload(part, WidenBumps(from, rows.length * rows.count / 4).data());
    } else {
        Upload(part, from);
    }
}

void GLTexture::Upload(Part part, const void* rows)
{
    const auto [level, face] = part;
    const GLFormat& format = GetGLFormat(desc.format);
    const int width = AtLevel(desc.width, level);
    const int height = AtLevel(desc.height, level);
    const bool flat = desc.shape == Shape::Flat;
    if (format.order != 0 && flat) {
        glTextureSubImage2D(mId, level, 0, 0, width, height, format.order, format.type, rows);
    } else if (format.order != 0) {
        glTextureSubImage3D(mId, level, 0, 0, face, width, height, 1, format.order, format.type, rows);
    } else {
        const Rows blocks = GetRows(desc, level);
        const auto bytes = GLsizei(blocks.length * blocks.count);
        if (flat) {
            glCompressedTextureSubImage2D(mId, level, 0, 0, width, height, format.internal, bytes, rows);
        } else {
            glCompressedTextureSubImage3D(mId, level, 0, 0, face, width, height, 1, format.internal, bytes,
                                          rows);
        }
    }
}

void GLTexture::UploadIndices(Part part)
{
    const auto& indices = mIndices[part];
    std::vector<std::uint32_t> colors(indices.size());
    std::ranges::transform(indices, colors.begin(), [this](std::uint8_t index) { return mPalette[index]; });
    Upload(part, colors.data());
}

void GLTexture::SetPalette(std::span<const std::uint32_t, 256> argb)
{
    if (desc.format != Format::P8) {
        return;
    }
    mPalette.assign(argb.begin(), argb.end());
    for (const auto& [part, indices] : mIndices) {
        UploadIndices(part);
    }
}

void GLTexture::MarkDrawn()
{
    glDeleteSync(mDrawn);
    mDrawn = glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0);
}

bool GLTexture::IsStillDrawing()
{
    if (!mDrawn) {
        return false;
    }
    if (glClientWaitSync(mDrawn, GL_SYNC_FLUSH_COMMANDS_BIT, 0) == GL_TIMEOUT_EXPIRED) {
        return true;
    }
    glDeleteSync(mDrawn);
    mDrawn = nullptr;
    return false;
}

bool GLTexture::IsKeptAsWritten() const
{
    return GetGLFormat(desc.format).order != 0 && desc.format != Format::P8 &&
           desc.format != Format::X8L8V8U8;
}

} // namespace gfx
