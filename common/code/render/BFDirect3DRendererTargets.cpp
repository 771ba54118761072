// Render targets, the states that belong to them, and buffers.
#include "common/code/render/BFDirect3DRenderer.h"

#include "common/code/core/BFErrorRecord.h"
#include "common/code/render/BFPCDevice.h"
#include "common/code/scene/view/BFSurfaceManager.h"
#include "common/code/scene/view/BFTextureMemoryManager.h"

#include <cmath>

namespace {

bool HaveEqualSizes(const gfx::Texture& a, const gfx::Texture& b)
{
    return a.desc.width == b.desc.width && a.desc.height == b.desc.height && a.desc.samples == b.desc.samples;
}

} // namespace

void BFDirect3DRenderer::SetTargets(const Targets& targets)
{
    mTargets = targets;
    mDevice->SetTargets(targets.color, targets.depth);
    const gfx::TextureDesc& desc = (targets.color ? targets.color : targets.depth)->desc;
    mViewport = {0, float(desc.width), 0, float(desc.height)}; // the device resets its viewport, too
}

void BFDirect3DRenderer::RestoreMainTargets()
{
    SetTargets(GetMainTargets());
}

void BFDirect3DRenderer::SaveRenderTarget()
{
    mSaved = mTargets;
}

void BFDirect3DRenderer::RestoreRenderTarget()
{
    SetTargets(mSaved);
}

void BFDirect3DRenderer::ForgetTarget(const gfx::Texture& texture)
{
    if (mSaved.color == &texture) {
        mSaved = GetMainTargets();
    }
    if (mTargets.color == &texture) {
        RestoreMainTargets();
    }
}

bool BFDirect3DRenderer::SetRenderTargetTexture(BFSurface& texture)
{
    if (!PrepareTexture(&texture, true)) {
        return false;
    }
    gfx::Texture* const color = texture.GetTexture();
    gfx::Texture* const depth = mTargets.depth;
    SetTargets({color, depth && HaveEqualSizes(*color, *depth) ? depth : nullptr});
    return true;
}

bool BFDirect3DRenderer::SetShadowTargets(BFSurface& color, gfx::Texture* depth)
{
    if (!PrepareTexture(&color, true)) {
        return false;
    }
    SetTargets({color.GetTexture(), depth});
    return true;
}

BFRef<BFSurface> BFDirect3DRenderer::GetMirrorPicture()
{
    if (!mMirrorPicture) {
        mMirrorPicture =
            mSurfaceManager->GetRenderTarget(std::uint32_t(mMode.width), std::uint32_t(mMode.height), false,
                                             true, BFPerformanceType::Level, gfx::Format::A8R8G8B8);
    }
    return mMirrorPicture;
}

void BFDirect3DRenderer::BeginMirrorPicture()
{
    const BFRef<BFSurface> picture = GetMirrorPicture();
    if (!mMirrorDepth || mMirrorDepth->desc.width != mMode.width ||
        mMirrorDepth->desc.height != mMode.height) {
        mMirrorDepth = CreateDepthStencilSurface(mMode.width, mMode.height, gfx::Format::D24S8);
    }
    const BFRect viewport = mViewport; // may be part of a split screen
    SaveRenderTarget();
    if (SetShadowTargets(*picture, mMirrorDepth.get())) {
        Clear(gfx::ClearTarget, 0); // the whole texture: moving water also samples it beside the mirror
        SetViewport(viewport);
        Clear(gfx::ClearDepth | gfx::ClearStencil, 0);
    }
}

void BFDirect3DRenderer::EndMirrorPicture()
{
    const BFRect viewport = mViewport;
    RestoreRenderTarget();
    SetViewport(viewport);
}

bool BFDirect3DRenderer::StretchBackBufferToTexture(const gfx::Rect* source, BFSurface& texture,
                                                    const gfx::Rect* destination)
{
    if (!PrepareTexture(&texture, true)) {
        return false;
    }
    gfx::Texture& target = *texture.GetTexture();
    const auto getSize = [](const gfx::Rect* part, const gfx::Texture& whole) {
        return part ? std::pair(part->right - part->left, part->bottom - part->top)
                    : std::pair(whole.desc.width, whole.desc.height);
    };
    const auto [fromWidth, fromHeight] = getSize(source, *mTargets.color);
    const auto [width, height] = getSize(destination, target);
    const bool isWhole = width % fromWidth == 0 && height % fromHeight == 0; // point sampling stays sharp
    mDevice->Copy(*mTargets.color, source, target, destination, isWhole ? gfx::Point : gfx::Linear);
    return true;
}

bool BFDirect3DRenderer::IsBound(const BFSurface& surface) const
{
    const gfx::Texture* const texture = surface.GetTexture();
    return texture && (texture == mTargets.color || texture == mSaved.color || mPCDevice->IsBound(surface));
}

void BFDirect3DRenderer::SetViewport(const BFRect& pixels)
{
    mViewport = pixels;
    const int left = int(std::lround(pixels.minX)), top = int(std::lround(pixels.minY));
    mDevice->SetViewport({.x = left,
                          .y = top,
                          .width = int(std::lround(pixels.maxX)) - left,
                          .height = int(std::lround(pixels.maxY)) - top,
                          .minZ = mIsBehindAll ? 1.0f : 0.0f});
}

void BFDirect3DRenderer::SetBehindAll(bool on)
{
    mIsBehindAll = on;
    mPCDevice->SetBehindAll(on);
    SetViewport(mViewport);
}

void BFDirect3DRenderer::Clear(std::uint32_t bits, std::uint32_t argb, float depth)
{
    mDevice->Clear(bits, argb, depth, 0);
}

void BFDirect3DRenderer::SetFog(const Fog& fog)
{
    mFog = fog;
    ApplyFogColour();
    if (fog.mode == Fog::kOff) {
        FogOff();
    } else {
        FogOn();
    }
}

// In the monochrome view, converts the fog colour in the same way as Common.hlsl.
void BFDirect3DRenderer::ApplyFogColour()
{
    BFColor color = mFog.color;
    if (GetAlternateVision()) {
        const float brightness = 0.3f * color.red + 0.59f * color.green + 0.11f * color.blue;
        color = {0.960784f * brightness, brightness, 0.898039f * brightness, color.alpha};
    }
    mDevice->Set(gfx::State::FogColor, color.ToARGB());
    mPCDevice->GetTransforms().SetFog(color, mFog.start, mFog.end);
}

void BFDirect3DRenderer::FogOn()
{
    mIsFogOn = mFog.mode != Fog::kOff;
    mDevice->Set(gfx::State::FogEnable, mIsFogOn);
}

void BFDirect3DRenderer::FogOff()
{
    mIsFogOn = false;
    mDevice->Set(gfx::State::FogEnable, 0);
}

void BFDirect3DRenderer::SetRenderMode(int mode)
{
    static constexpr std::array kFills = {gfx::FillCorners, gfx::FillEdges, gfx::FillAll};
    mDevice->Set(gfx::State::FillMode, kFills.at(std::size_t(mode)));
}

void BFDirect3DRenderer::SetColorWriteMask(bool red, bool green, bool blue, bool alpha)
{
    mDevice->Set(gfx::State::ColorWrite, std::uint32_t(red | green << 1 | blue << 2 | alpha << 3));
}

void BFDirect3DRenderer::SetStencilState(const BFStencilSettings& stencil)
{
    mStencil = stencil;
    const std::pair<gfx::State, std::uint32_t> kStates[] = {
        {gfx::State::StencilTest, stencil.enabled},
        {gfx::State::StencilFunc, stencil.compare + 1},
        {gfx::State::StencilRef, stencil.reference},
        {gfx::State::StencilMask, stencil.readMask},
        {gfx::State::StencilWriteMask, stencil.writeMask},
        {gfx::State::StencilFail, stencil.onFail + 1},
        {gfx::State::StencilDepthFail, stencil.onDepthFail + 1},
        {gfx::State::StencilPass, stencil.onPass + 1},
    };
    for (const auto& [state, value] : kStates) {
        mDevice->Set(state, value);
    }
}

// If video memory runs out, evicts textures and tries again.
template <class Create> void BFDirect3DRenderer::CreateInVideoMemory(const char* method, Create create)
{
    gfx::Result result = create();
    if (result == gfx::Result::OutOfVideoMemory) {
        mTextureMemory->EvictTextures(false);
        result = create();
    }
    if (result != gfx::Result::Ok) {
        BFErrorRecord(method) << gfx::ResultName(result) << '\n';
    }
}

std::unique_ptr<gfx::Buffer> BFDirect3DRenderer::CreateVertexBuffer(std::size_t bytes, bool isDynamic)
{
    std::unique_ptr<gfx::Buffer> buffer;
    CreateInVideoMemory("BFDirect3DRenderer::CreateVertexBuffer",
                        [&] { return mDevice->CreateBuffer(bytes, isDynamic, buffer); });
    return buffer;
}

std::unique_ptr<gfx::Texture> BFDirect3DRenderer::CreateDepthStencilSurface(int width, int height,
                                                                            gfx::Format format)
{
    std::unique_ptr<gfx::Texture> surface;
    CreateInVideoMemory("BFDirect3DRenderer::CreateDepthStencilSurface", [&] {
        return mDevice->CreateTexture({.format = format, .width = width, .height = height, .target = true},
                                      surface);
    });
    return surface;
}
