#pragma once

#include "platform/graphics/GLObject.h"

#include <epoxy/gl.h>

#include <array>
#include <map>

namespace gfx {

// How OpenGL stores an engine format, and how its pixels are laid out in memory.
struct GLFormat {
    GLenum internal;
    GLenum order, type;  // pixel layout in memory; 0 for compressed formats
    std::size_t bits;    // bits per pixel in memory; 0: not supported
    const char* swizzle; // what a shader reads as r, g, b, a
};
const GLFormat& GetGLFormat(Format format);

class GLTexture final : public Texture {
public:
    static Result Create(const TextureDesc& desc, std::size_t budget, const GLOwnerRef& owner,
                         std::unique_ptr<GLTexture>& texture);
    GLTexture(const TextureDesc& desc, std::size_t bytes, const GLOwnerRef& owner);
    ~GLTexture() override;

    GLuint GetId() const { return mId; }
    std::size_t GetBytes() const { return mBytes; }
    bool IsDepth() const { return desc.format == Format::D24S8 || desc.format == Format::D16; }
    void Write(int level, int face, const void* pixels, std::size_t pitch);
    void SetPalette(std::span<const std::uint32_t, 256> argb);

    bool IsKeptAsWritten() const; // only then can pixels be read back

    void MarkDrawn();      // call it after the last command that draws to the texture
    bool IsStillDrawing(); // false once the GPU has passed the mark, which is then removed
    bool IsMarked() const { return mDrawn; }

private:
    struct Part {
        int level, face;
        auto operator<=>(const Part&) const = default;
    };
    void Allocate();
    void Upload(Part part, const void* rows);
    void UploadIndices(Part part);

    GLOwnerRef mOwner;
    GLuint mId = 0;
    std::size_t mBytes;
    GLsync mDrawn = nullptr;
    std::vector<std::uint32_t> mPalette;                // P8 only, because OpenGL has no palettes
    std::map<Part, std::vector<std::uint8_t>> mIndices; // P8 only: uploaded again when the palette changes
};

} // namespace gfx
