#pragma once

#include "platform/graphics/Types.h"

struct SDL_Window;

namespace gfx {

// The graphics device. Main thread only, one device at a time. Every draw uses a vertex and a pixel shader.
// Depth runs from 0 to 1, row 0 of every target is its top and pixel centres lie on whole numbers.
class Device {
public:
    // Driver "window", or "offscreen", which needs neither window nor graphics card. On failure returns null
    // and writes an error record. Tests can override the capabilities.
    static std::unique_ptr<Device> Open(std::string_view driver, SDL_Window* window, const Mode& mode,
                                        const Caps* pretended = nullptr);
    virtual ~Device() = default;
    virtual const Caps& GetCaps() const = 0;
    virtual Status GetStatus() const = 0;
    virtual bool CanCreateTexture(Format format) const = 0;
    // What live textures leave of the video memory or, without a graphics card, of a share of the RAM.
    virtual std::size_t GetFreeTextureMemory() const = 0;
    virtual Result Reset(const Mode& mode) = 0; // replaces the back buffer; states and other objects survive

    virtual Result CreateTexture(const TextureDesc& desc, std::unique_ptr<Texture>& texture) = 0;
    // For vertices or 16-bit indices.
    virtual Result CreateBuffer(std::size_t bytes, bool dynamic, std::unique_ptr<Buffer>& buffer) = 0;
    virtual Result CreateDeclaration(std::span<const Element> elements,
                                     std::unique_ptr<Declaration>& made) = 0;
    virtual Result CreateShader(const ShaderCode& code, std::unique_ptr<Shader>& shader) = 0;
    virtual void Write(Texture& texture, int level, int face, const void* pixels, std::size_t pitch) = 0;
    // Reads level 0, top row first. Unless told to wait, may return StillDrawing.
    virtual Result Read(Texture& texture, const Rect* part, void* pixels, std::size_t pitch, bool wait) = 0;
    virtual void SetPalette(Texture& texture, std::span<const std::uint32_t, 256> argb) = 0;

    virtual Texture* GetBackBuffer() = 0;
    virtual Texture* GetBackDepth() = 0;
    virtual void SetTargets(Texture* color, Texture* depth) = 0; // one may be null; resets the viewport
    virtual void SetViewport(const Viewport& viewport) = 0;
    virtual void SetClipPlane(const float plane[4]) = 0; // in clip space
    // Clears the viewport and ignores write masks.
    virtual void Clear(std::uint32_t bits, std::uint32_t argb, float z, std::uint32_t stencil) = 0;
    // Copies colours, scales them and resolves multisampling.
    virtual void Copy(Texture& from, const Rect* source, Texture& to, const Rect* destination,
                      Filter filter) = 0;

    virtual void Set(State state, std::uint32_t value) = 0;
    virtual void Set(int stage, Sampler state, std::uint32_t value) = 0;
    virtual void SetTexture(int stage, Texture* texture) = 0;
    // Sets the pixel registers 32 + 2 * stage and 33 + 2 * stage.
    virtual void SetBumpMatrix(int stage, const float matrix[4], float scale, float offset) = 0;
    virtual void SetDeclaration(Declaration* declaration) = 0;
    virtual void SetStream(int stream, Buffer* buffer, std::size_t offset, std::size_t stride) = 0;
    virtual void SetIndices(Buffer* buffer) = 0;
    virtual void SetShader(Stage stage, Shader* shader) = 0;
    virtual void SetConstants(Stage stage, int firstRegister, const float* values, int count) = 0;
    // Nothing is drawn unless both shaders, the declaration and its streams are set.
    virtual void Draw(Primitive primitive, int firstVertex, int primitives) = 0;
    // For large, blurry effects such as smoke. Software rendering may draw them at a lower resolution.
    virtual void DrawSoftly(Primitive primitive, int firstVertex, int primitives)
    {
        Draw(primitive, firstVertex, primitives);
    }
    virtual void DrawIndexed(Primitive primitive, int baseVertex, int firstIndex, int primitives) = 0;
    virtual void Present(float gamma) = 0; // 1: unchanged; more is brighter
};

} // namespace gfx
