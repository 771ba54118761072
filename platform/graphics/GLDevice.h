#pragma once

#include "platform/graphics/Device.h"
#include "platform/graphics/GLContext.h"
#include "platform/graphics/GLDeclaration.h"
#include "platform/graphics/GLFences.h"
#include "platform/graphics/GLPresenter.h"
#include "platform/graphics/GLPrograms.h"
#include "platform/graphics/GLSoftLayer.h"
#include "platform/graphics/GLStates.h"
#include "platform/graphics/GLTargets.h"
#include "platform/graphics/GLTextureUnits.h"

namespace gfx {

// Implements the device with OpenGL 4.5. The back buffer is a texture, with or without a window.
class GLDevice final : public Device {
public:
    GLDevice(std::unique_ptr<GLContext> context, const Caps* pretended);
    ~GLDevice() override;

    const Caps& GetCaps() const override { return mCaps; }
    Status GetStatus() const override { return Status::Ready; }
    bool CanCreateTexture(Format format) const override;
    std::size_t GetFreeTextureMemory() const override;
    Result Reset(const Mode& mode) override;

    Result CreateTexture(const TextureDesc& desc, std::unique_ptr<Texture>& texture) override;
    Result CreateBuffer(std::size_t bytes, bool dynamic, std::unique_ptr<Buffer>& buffer) override;
    Result CreateDeclaration(std::span<const Element> elements, std::unique_ptr<Declaration>& made) override;
    Result CreateShader(const ShaderCode& code, std::unique_ptr<Shader>& shader) override;
    void Write(Texture& texture, int level, int face, const void* pixels, std::size_t pitch) override;
    Result Read(Texture& texture, const Rect* part, void* pixels, std::size_t pitch, bool wait) override;
    void SetPalette(Texture& texture, std::span<const std::uint32_t, 256> argb) override;

    Texture* GetBackBuffer() override { return mBackBuffer.get(); }
    Texture* GetBackDepth() override { return mBackDepth.get(); }
    void SetTargets(Texture* color, Texture* depth) override;
    void SetViewport(const Viewport& viewport) override;
    void SetClipPlane(const float plane[4]) override { mStates.SetClipPlane(plane); }
    void Clear(std::uint32_t bits, std::uint32_t argb, float z, std::uint32_t stencil) override;
    void Copy(Texture& from, const Rect* source, Texture& to, const Rect* destination,
              Filter filter) override;

    void Set(State state, std::uint32_t value) override { mStates.Set(state, value); }
    void Set(int stage, Sampler state, std::uint32_t value) override { mUnits.Set(stage, state, value); }
    void SetTexture(int stage, Texture* texture) override;
    void SetBumpMatrix(int stage, const float matrix[4], float scale, float offset) override;
    void SetDeclaration(Declaration* declaration) override;
    void SetStream(int stream, Buffer* buffer, std::size_t offset, std::size_t stride) override;
    void SetIndices(Buffer* buffer) override;
    void SetShader(Stage stage, Shader* shader) override;
    void SetConstants(Stage stage, int firstRegister, const float* values, int count) override;
    void Draw(Primitive primitive, int firstVertex, int primitives) override;
    void DrawSoftly(Primitive primitive, int firstVertex, int primitives) override;
    void DrawIndexed(Primitive primitive, int baseVertex, int firstIndex, int primitives) override;
    void Present(float gamma) override;

    // Called by the destructors of these objects.
    void Forget(const GLTexture& texture);
    void Forget(const GLBuffer& buffer);
    void Forget(const GLDeclaration& declaration);
    void Forget(const GLShader& shader) { mPrograms.Forget(shader); }

    // Software rendering only: starts the draws gathered so far. Call it before switching targets or reading
    // one back, or the driver does so itself, with a fence that GLFences can't hold.
    void SendDraws();

    // Ends a frame, so that buffers know what the GPU no longer reads, and waits if it is too far behind.
    void CountFrame();

private:
    bool PrepareDraw();
    bool BeginSoftLayer();
    void Invalidate(); // call after other code has changed OpenGL's state

    std::unique_ptr<GLContext> mContext; // destroyed last
    GLOwnerRef mOwner;
    GLFences mFences;
    Caps mCaps;
    std::size_t mTextureMemory = 0; // for all textures together
    std::unique_ptr<GLTexture> mBackBuffer, mBackDepth;
    Viewport mViewport;
    GLStates mStates;
    GLTextureUnits mUnits;
    GLPrograms mPrograms;
    GLTargets mTargets;
    GLPresenter mPresenter;
    std::unique_ptr<GLSoftLayer> mSoftLayer; // created on first use
    GLDeclaration* mDeclaration = nullptr;
    std::array<GLStream, kStreams> mStreams;
    const GLBuffer* mIndices = nullptr;
    int mUnsentDraws = 0;
    std::deque<GLsync> mUndrawnFrames; // a fence at the end of each, oldest first
};

} // namespace gfx
