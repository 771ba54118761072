#include "platform/graphics/GLDevice.h"

#include "common/code/core/BFErrorRecord.h"
#include "platform/os/System.h"

#include <algorithm>
#include <cassert>

namespace gfx {
namespace {

// Slightly less than half a pixel, so that every driver treats edges on pixel centres alike.
constexpr float kHalfPixel = 0.5f - 1 / 256.0f;

// A software driver gathers draws until it is told to start. Regular flushes let it work while the next draws
// are prepared.
constexpr int kDrawsPerFlush = 16;

GLenum GetMode(Primitive primitive)
{
    constexpr GLenum kModes[] = {GL_LINES, GL_TRIANGLES, GL_TRIANGLE_STRIP};
    return kModes[std::size_t(primitive)];
}

// Mesa's drivers without a graphics card draw on the CPU.
bool IsSoftware()
{
    const std::string_view renderer = reinterpret_cast<const char*>(glGetString(GL_RENDERER));
    return renderer.starts_with("llvmpipe") || renderer.starts_with("softpipe");
}

int CountVertices(Primitive primitive, int primitives)
{
    switch (primitive) {
    case Primitive::Lines:
        return primitives * 2;
    case Primitive::Triangles:
        return primitives * 3;
    default:
        return primitives + 2;
    }
}

} // namespace

std::unique_ptr<Device> Device::Open(std::string_view driver, SDL_Window* window, const Mode& mode,
                                     const Caps* pretended)
{
    std::unique_ptr<GLContext> context = GLContext::Open(driver, window);
    if (!context) {
        return nullptr;
    }
    auto device = std::make_unique<GLDevice>(std::move(context), pretended);
    if (const Result result = device->Reset(mode); result != Result::Ok) {
        BFErrorRecord("Device::Open")
            << "no back buffer of " << mode.width << " x " << mode.height << " with " << mode.samples
            << " samples: " << ResultName(result) << '\n';
        return nullptr;
    }
    return device;
}

GLDevice::GLDevice(std::unique_ptr<GLContext> context, const Caps* pretended)
    : mContext(std::move(context)), mOwner(std::make_shared<GLOwner>(this)), mTargets(mOwner)
{
    GLint samples = 0;
    glGetIntegerv(GL_MAX_SAMPLES, &samples);
    for (int count = 2; count <= std::min(samples, 16); count *= 2) {
        mCaps.sampleMask |= 1u << count;
    }
    // Drivers don't report these values, from which the player's initial options are chosen.
    mOwner->isSoftware = IsSoftware();
    if (mOwner->isSoftware) {
        mCaps.hasCard = false;
        mCaps.videoMemory = 192u << 20;
        mCaps.readsBlocksFast = false; // these drivers unpack a whole block for each texel
        mCaps.maxAnisotropy = 1;       // these drivers can hang on a surface seen edge-on
    } else {
        mCaps.pixelShaderVersion = 0xFFFF0300;
        mCaps.videoMemory = std::size_t(4) << 30; // cards with less memory refuse textures themselves
    }
    if (pretended) {
        mCaps = *pretended;
    }
    mTextureMemory = mCaps.videoMemory;
    if (mOwner->isSoftware && !pretended) { // its textures are in system memory
        mTextureMemory = std::max<std::size_t>(mTextureMemory, GetPhysicalMemory() / 4);
    }
    glClipControl(GL_UPPER_LEFT, GL_ZERO_TO_ONE);
    glFrontFace(GL_CW);
    glDisable(GL_DITHER);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
}

GLDevice::~GLDevice()
{
    mOwner->device = nullptr;
}

bool GLDevice::CanCreateTexture(Format format) const
{
    return GetGLFormat(format).bits != 0 && (format != Format::D24S8 || mCaps.depthTextures);
}

std::size_t GLDevice::GetFreeTextureMemory() const
{
    return mTextureMemory - std::min(mTextureMemory, mOwner->textureBytes);
}

Result GLDevice::Reset(const Mode& mode)
{
    // The old buffers are kept until the new ones exist, so a refused mode changes nothing.
    const std::size_t budget =
        GetFreeTextureMemory() + (mBackBuffer ? mBackBuffer->GetBytes() + mBackDepth->GetBytes() : 0);
    TextureDesc desc{.width = mode.width, .height = mode.height, .samples = mode.samples, .target = true};
    std::unique_ptr<GLTexture> color, depth;
    Result result = GLTexture::Create(desc, budget, mOwner, color);
    if (result == Result::Ok) {
        desc.format = Format::D24S8;
        result = GLTexture::Create(desc, budget - color->GetBytes(), mOwner, depth);
    }
    if (result != Result::Ok) {
        return result;
    }
    SetTargets(color.get(), depth.get());
    mBackBuffer = std::move(color);
    mBackDepth = std::move(depth);
    mContext->SetVSync(mode.vsync);
    return Result::Ok;
}

Result GLDevice::CreateTexture(const TextureDesc& desc, std::unique_ptr<Texture>& texture)
{
    std::unique_ptr<GLTexture> made;
    const Result result = GLTexture::Create(desc, GetFreeTextureMemory(), mOwner, made);
    if (made) {
        texture = std::move(made);
    }
    return result;
}

Result GLDevice::CreateBuffer(std::size_t bytes, bool dynamic, std::unique_ptr<Buffer>& buffer)
{
    ForgetGLErrors();
    auto made = std::make_unique<GLBuffer>(bytes, dynamic, mOwner);
    const Result result = GetGLResult();
    if (result == Result::Ok) {
        buffer = std::move(made);
    }
    return result;
}

Result GLDevice::CreateDeclaration(std::span<const Element> elements, std::unique_ptr<Declaration>& made)
{
    return GLDeclaration::Create(elements, mOwner, made);
}

Result GLDevice::CreateShader(const ShaderCode& code, std::unique_ptr<Shader>& shader)
{
    return GLShader::Create(code, mOwner, shader);
}

void GLDevice::Write(Texture& texture, int level, int face, const void* pixels, std::size_t pitch)
{
    static_cast<GLTexture&>(texture).Write(level, face, pixels, pitch);
}

Result GLDevice::Read(Texture& texture, const Rect* part, void* pixels, std::size_t pitch, bool wait)
{
    SendDraws();
    return mTargets.Read(static_cast<GLTexture&>(texture), part, pixels, pitch, wait);
}

void GLDevice::SetPalette(Texture& texture, std::span<const std::uint32_t, 256> argb)
{
    static_cast<GLTexture&>(texture).SetPalette(argb);
}

void GLDevice::SetTargets(Texture* color, Texture* depth)
{
    SendDraws();
    mTargets.Set(static_cast<GLTexture*>(color), static_cast<GLTexture*>(depth));
    const TextureDesc& desc = (color ? color : depth)->desc;
    SetViewport({.width = desc.width, .height = desc.height});
}

void GLDevice::SetViewport(const Viewport& viewport)
{
    mViewport = viewport;
    glViewport(viewport.x, viewport.y, viewport.width, viewport.height);
    glDepthRangef(viewport.minZ, viewport.maxZ);
    DeviceConstants& constants = mPrograms.ChangeDeviceConstants();
    constants.place[0] = 2 * kHalfPixel / float(std::max(viewport.width, 1));
    constants.place[1] = -2 * kHalfPixel / float(std::max(viewport.height, 1));
}

void GLDevice::Clear(std::uint32_t bits, std::uint32_t argb, float z, std::uint32_t stencil)
{
    glEnable(GL_SCISSOR_TEST);
    glScissor(mViewport.x, mViewport.y, mViewport.width, mViewport.height);
    glColorMask(true, true, true, true); // else OpenGL would apply the write masks
    glDepthMask(true);
    glStencilMask(~0u);
    mStates.Invalidate();
    if (bits & ClearTarget) {
        float color[4];
        for (const int channel : {0, 1, 2, 3}) {
            color[channel] = float(argb >> (channel == 3 ? 24 : 16 - 8 * channel) & 255) / 255.0f;
        }
        glClearBufferfv(GL_COLOR, 0, color);
    }
    if (bits & ClearDepth) {
        glClearBufferfv(GL_DEPTH, 0, &z);
    }
    if (bits & ClearStencil) {
        const auto value = GLint(stencil);
        glClearBufferiv(GL_STENCIL, 0, &value);
    }
    glDisable(GL_SCISSOR_TEST); // it would affect copies, too
}

void GLDevice::Copy(Texture& from, const Rect* source, Texture& to, const Rect* destination, Filter filter)
{
    SendDraws();
    mTargets.Copy(static_cast<GLTexture&>(from), source, static_cast<GLTexture&>(to), destination, filter);
    SendDraws();
}

void GLDevice::SetTexture(int stage, Texture* texture)
{
    mUnits.SetTexture(stage, static_cast<GLTexture*>(texture));
}

void GLDevice::SetBumpMatrix(int stage, const float matrix[4], float scale, float offset)
{
    const float registers[] = {matrix[0], matrix[1], matrix[2], matrix[3], scale, offset, 0, 0};
    SetConstants(Stage::Pixel, 32 + 2 * stage, registers, 2);
}

void GLDevice::SetDeclaration(Declaration* declaration)
{
    mDeclaration = static_cast<GLDeclaration*>(declaration);
}

void GLDevice::SetStream(int stream, Buffer* buffer, std::size_t offset, std::size_t stride)
{
    assert(stream >= 0 && stream < kStreams);
    mStreams[std::size_t(stream)] = {static_cast<GLBuffer*>(buffer), offset, stride};
}

void GLDevice::SetIndices(Buffer* buffer)
{
    mIndices = static_cast<GLBuffer*>(buffer);
}

void GLDevice::SetShader(Stage stage, Shader* shader)
{
    mPrograms.Set(stage, static_cast<GLShader*>(shader));
}

void GLDevice::SetConstants(Stage stage, int firstRegister, const float* values, int count)
{
    mPrograms.SetConstants(stage, firstRegister, values, count);
}

void GLDevice::SendDraws()
{
    if (mOwner->isSoftware) {
        mUnsentDraws = 0;
        mFences.Add();
    }
}

bool GLDevice::PrepareDraw()
{
    if (!mDeclaration || !mDeclaration->Bind(mStreams, mIndices)) {
        return false;
    }
    mStates.Apply(mPrograms);
    const bool readsTarget = mUnits.Apply();
    if (!mPrograms.Use(mStates.GetAlphaTest(), mStates.HasFog())) {
        return false;
    }
    const bool readsOwnTarget = mUnits.Reads(mTargets.GetColor(), mPrograms.GetReadStages());
    if (mOwner->isSoftware && (++mUnsentDraws == kDrawsPerFlush || readsTarget || readsOwnTarget)) {
        SendDraws();
    }
    if (readsOwnTarget) {
        glTextureBarrier(); // lets a shader read the pixel that it overwrites
    }
    return true;
}

void GLDevice::Draw(Primitive primitive, int firstVertex, int primitives)
{
    if (PrepareDraw()) {
        glDrawArrays(GetMode(primitive), firstVertex, CountVertices(primitive, primitives));
    }
}

void GLDevice::DrawSoftly(Primitive primitive, int firstVertex, int primitives)
{
    if (!PrepareDraw()) {
        return;
    }
    const bool hasLayer = BeginSoftLayer();
    glDrawArrays(GetMode(primitive), firstVertex, CountVertices(primitive, primitives));
    if (hasLayer) {
        SendDraws();
        mTargets.Bind();
        glViewport(mViewport.x, mViewport.y, mViewport.width, mViewport.height);
        mSoftLayer->Lay();
        Invalidate();
    }
}

// Only worthwhile for software rendering, and only for alpha blending.
bool GLDevice::BeginSoftLayer()
{
    const GLTexture *const color = mTargets.GetColor(), *const depth = mTargets.GetDepth();
    if (!mOwner->isSoftware || !mStates.LiesOver() || !color || !depth) {
        return false;
    }
    if (!mSoftLayer) {
        mSoftLayer = std::make_unique<GLSoftLayer>(mOwner);
    }
    SendDraws();
    return mSoftLayer->Begin(*color, *depth, mViewport);
}

void GLDevice::DrawIndexed(Primitive primitive, int baseVertex, int firstIndex, int primitives)
{
    if (mIndices && PrepareDraw()) {
        const std::size_t start = mIndices->GetStart() + std::size_t(firstIndex) * sizeof(std::uint16_t);
        glDrawElementsBaseVertex(GetMode(primitive), CountVertices(primitive, primitives), GL_UNSIGNED_SHORT,
                                 reinterpret_cast<const void*>(start), baseVertex);
    }
}

void GLDevice::Present(float gamma)
{
    int width = 0, height = 0;
    if (mContext->GetWindowSize(width, height)) {
        SendDraws();
        const std::unique_ptr<GLTexture> resolved = mTargets.Resolve(*mBackBuffer);
        mPresenter.Show(resolved ? *resolved : *mBackBuffer, width, height, gamma);
        Invalidate();
        mTargets.Bind();
        SetViewport(mViewport);
    }
    SendDraws();
    CountFrame();
    mContext->Swap();
}

void GLDevice::CountFrame()
{
    if (mOwner->isSoftware) { // a fence would finish the gathered draws, which costs more than the draws
        return;
    }
    constexpr std::size_t kMostUndrawn = 3; // more would delay the picture and fill the memory
    if (mUndrawnFrames.size() >= kMostUndrawn) {
        glClientWaitSync(mUndrawnFrames.front(), GL_SYNC_FLUSH_COMMANDS_BIT, GL_TIMEOUT_IGNORED);
    }
    while (!mUndrawnFrames.empty() && IsReached(mUndrawnFrames.front())) {
        glDeleteSync(mUndrawnFrames.front());
        mUndrawnFrames.pop_front();
        ++mOwner->drawnFrame;
    }
    mUndrawnFrames.push_back(MakeFence());
    ++mOwner->frame;
}

void GLDevice::Invalidate()
{
    mStates.Invalidate();
    mUnits.Invalidate();
    mPrograms.Invalidate();
}

void GLDevice::Forget(const GLTexture& texture)
{
    mUnits.Forget(texture);
    mTargets.Forget(texture);
}

void GLDevice::Forget(const GLBuffer& buffer)
{
    for (GLStream& stream : mStreams) {
        stream = stream.buffer == &buffer ? GLStream{} : stream;
    }
    mIndices = mIndices == &buffer ? nullptr : mIndices;
}

void GLDevice::Forget(const GLDeclaration& declaration)
{
    mDeclaration = mDeclaration == &declaration ? nullptr : mDeclaration;
}

} // namespace gfx
