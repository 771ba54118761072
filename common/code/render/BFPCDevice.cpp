#include "common/code/render/BFPCDevice.h"

#include "common/code/render/BFDirect3DSurface.h"
#include "common/code/scene/view/BFRenderer.h"
#include "common/code/scene/view/BFSurfaceManager.h"
#include "common/code/scene/view/BFTextureMemoryManager.h"

#include <algorithm>
#include <bit>

namespace {

std::uint32_t Bits(float value)
{
    return std::bit_cast<std::uint32_t>(value);
}

} // namespace

BFPCDevice::BFPCDevice(gfx::Device& device, BFRenderer& renderer)
    : mDevice(device), mRenderer(renderer),
      mShaderFactory(device, [&renderer] { renderer.GetTextureMemory().EvictTextures(false); })
{
    for (int format = 0; format < kVertexFormatCount; ++format) {
        mDevice.CreateDeclaration(GetVertexElements(format), mDeclarations[std::size_t(format)]);
    }
    ResetRenderStates();
}

void BFPCDevice::RestoreDeviceObjects()
{
    if (mShaders) {
        return;
    }
    const auto makeShaders = [this] {
        mShaders = std::make_unique<BFPCShaders>(mShaderFactory);
        if (mDevice.GetCaps().pixelShaderVersion >= kShaderModel2) {
            mLightShaders = std::make_unique<BFPCLightShaders>(mShaderFactory, HasHardwareShadowMaps());
        }
    };
    mShaderFactory.Prepare(makeShaders);
    makeShaders();

    const auto makeTable = [this](std::uint32_t width, std::uint32_t height, void (*fill)(BFSurface&)) {
        BFRef<BFSurface> table = CreateTable(width, height);
        if (table) {
            fill(*table);
        }
        return table;
    };
    mAttenMap2D = makeTable(128, 128, BFDirect3DSurface::Generate2DAttenMap);
    mAttenMap1D = makeTable(128, 1, BFDirect3DSurface::Generate1DAttenMap);
    if (mLightShaders) {
        mFalloffMap = makeTable(128, 128, BFDirect3DSurface::Generate2DFalloffMap);
        mSquareFalloffMap = makeTable(128, 128, BFDirect3DSurface::Generate2DSquareFalloffMap);
    }
}

BFRef<BFSurface> BFPCDevice::CreateTable(std::uint32_t width, std::uint32_t height)
{
    const gfx::Format format =
        mDevice.CanCreateTexture(gfx::Format::A8) ? gfx::Format::A8 : gfx::Format::A8R8G8B8;
    return mRenderer.GetSurfaceManager().CreateScratchSurface(width, height, BFPerformanceType::Effect,
                                                              format);
}

bool BFPCDevice::HasHardwareShadowMaps() const
{
    return mDevice.GetCaps().pixelShaderVersion >= kShaderModel2 &&
           mDevice.CanCreateTexture(gfx::Format::D24S8);
}

void BFPCDevice::ResetRenderStates()
{
    mStates = {};
    Set(gfx::State::CullMode, gfx::CullCounterClockwise);
    Set(gfx::State::BlendEnable, false);
    Set(gfx::State::SrcBlend, gfx::SrcAlpha);
    Set(gfx::State::DestBlend, gfx::InvSrcAlpha);
    Set(gfx::State::AlphaTest, false);
    Set(gfx::State::AlphaFunc, gfx::GreaterEqual);
    Set(gfx::State::AlphaRef, 0);
    SetDepth(true, gfx::LessEqual, true, 0);

    ResetTextureStages();
    for (int stage = 0; stage < gfx::kStages; ++stage) {
        mStages[std::size_t(stage)].states = {};
        SetFilters(stage, {});
    }
    SetMipLodBias(mMipLodBias);

    mFormat = -1;
    mVertexShader = nullptr;
    mPixelShader = nullptr;
    mDevice.SetShader(gfx::Stage::Vertex, nullptr);
    mDevice.SetShader(gfx::Stage::Pixel, nullptr);
}

void BFPCDevice::ResetTextureStages()
{
    for (int stage = 0; stage < gfx::kStages; ++stage) {
        mStages[std::size_t(stage)].surface = {};
        mStages[std::size_t(stage)].texture = nullptr;
        mDevice.SetTexture(stage, nullptr);
    }
}

void BFPCDevice::Set(gfx::State state, std::uint32_t value)
{
    std::optional<std::uint32_t>& known = mStates[std::size_t(state)];
    if (known != value) {
        known = value;
        mDevice.Set(state, value);
    }
}

void BFPCDevice::Set(int stage, gfx::Sampler state, std::uint32_t value)
{
    std::optional<std::uint32_t>& known = mStages[std::size_t(stage)].states[std::size_t(state)];
    if (known != value) {
        known = value;
        mDevice.Set(stage, state, value);
    }
}

void BFPCDevice::SetCullMode(std::uint32_t mode)
{
    const bool swaps = mIsMirrored && mode != gfx::CullNone;
    Set(gfx::State::CullMode, swaps ? gfx::CullClockwise + gfx::CullCounterClockwise - mode : mode);
}

void BFPCDevice::SetBlend(bool enable, std::uint32_t source, std::uint32_t destination)
{
    Set(gfx::State::BlendEnable, enable);
    if (enable) {
        Set(gfx::State::SrcBlend, source);
        Set(gfx::State::DestBlend, destination);
    }
}

void BFPCDevice::SetAlphaTest(bool enable, std::uint32_t function, std::uint32_t reference)
{
    Set(gfx::State::AlphaTest, enable);
    if (enable) {
        Set(gfx::State::AlphaFunc, function);
        Set(gfx::State::AlphaRef, reference);
    }
}

void BFPCDevice::SetDepth(bool enable, std::uint32_t function, bool write, float bias)
{
    Set(gfx::State::DepthTest, enable || mIsBehindAll);
    if (enable || mIsBehindAll) {
        Set(gfx::State::DepthFunc, mIsBehindAll ? std::uint32_t(gfx::LessEqual) : function);
        SetDepthWrite(write && !mIsBehindAll);
    }
    mTransforms.SetDepthBias(bias);
}

void BFPCDevice::SetDepthWrite(bool write)
{
    Set(gfx::State::DepthWrite, write);
}

void BFPCDevice::SetShadowBias(float bias, float slopeScaled)
{
    Set(gfx::State::DepthBias, Bits(bias));
    Set(gfx::State::SlopeScaledDepthBias, Bits(slopeScaled));
}

void BFPCDevice::SetTexture(int stage, BFSurface* texture)
{
    if (texture && mRenderer.GetAlternateVision() && texture->GetLinkedTexture()) {
        texture = texture->GetLinkedTexture();
    }
    if (!texture || !mRenderer.PrepareTexture(texture, true)) {
        return;
    }
    texture->MarkUsed(mRenderer.GetFrameNumber());
    Stage& bound = mStages[std::size_t(stage)];
    if (bound.surface.Get() != texture || bound.texture != texture->GetTexture()) {
        bound.surface = texture;
        bound.texture = texture->GetTexture();
        mDevice.SetTexture(stage, bound.texture);
    }
}

bool BFPCDevice::IsBound(const BFSurface& texture) const
{
    return std::ranges::any_of(mStages,
                               [&texture](const Stage& stage) { return stage.surface.Get() == &texture; });
}

void BFPCDevice::SetFilters(int stage, const Filters& filters)
{
    Set(stage, gfx::Sampler::MinFilter, filters.min);
    Set(stage, gfx::Sampler::MagFilter, filters.mag);
    Set(stage, gfx::Sampler::MipFilter, filters.mip);
    const bool anisotropic = filters.min == gfx::Anisotropic || filters.mag == gfx::Anisotropic;
    Set(stage, gfx::Sampler::MaxAnisotropy, anisotropic ? std::uint32_t(mMaxAnisotropy) : 1);
}

void BFPCDevice::SetAddress(int stage, const Addresses& addresses)
{
    Set(stage, gfx::Sampler::AddressU, addresses.u);
    Set(stage, gfx::Sampler::AddressV, addresses.v);
}

void BFPCDevice::SetMipLodBias(float bias)
{
    mMipLodBias = bias;
    for (int stage = 0; stage < gfx::kStages; ++stage) {
        Set(stage, gfx::Sampler::MipLodBias, Bits(bias));
    }
}

void BFPCDevice::SetMaxAnisotropy(int samples)
{
    mMaxAnisotropy = std::clamp(samples, 1, mDevice.GetCaps().maxAnisotropy);
}

void BFPCDevice::SetBumpEnvMatrix(int stage, const std::array<float, 4>& matrix, float scale, float offset)
{
    mDevice.SetBumpMatrix(stage, matrix.data(), scale, offset);
}

void BFPCDevice::SetVertexFormat(const BFPCShader& shader, int format)
{
    if (mFormat != format) {
        mFormat = format;
        mDevice.SetDeclaration(mDeclarations[std::size_t(format)].get());
    }
    if (mVertexShader != shader) {
        mVertexShader = shader;
        mDevice.SetShader(gfx::Stage::Vertex, shader.get());
    }
}

void BFPCDevice::SetPixelShader(const BFPCPixelShader& shader)
{
    const BFPCShader& chosen = mRenderer.GetAlternateVision() ? shader.grey : shader.colour;
    if (mPixelShader != chosen) {
        mPixelShader = chosen;
        mDevice.SetShader(gfx::Stage::Pixel, chosen.get());
    }
}

void BFPCDevice::SetVSVectors(int reg, std::span<const BFVector4> values)
{
    mDevice.SetConstants(gfx::Stage::Vertex, reg, &values[0].x, int(values.size()));
}

void BFPCDevice::SetPSVectors(int reg, std::span<const BFVector4> values)
{
    mDevice.SetConstants(gfx::Stage::Pixel, reg, &values[0].x, int(values.size()));
}

void BFPCDevice::SetVSColor(int reg, const BFColor& color)
{
    mDevice.SetConstants(gfx::Stage::Vertex, reg, &color.red, 1);
}

void BFPCDevice::SetPSColor(int reg, const BFColor& color)
{
    mDevice.SetConstants(gfx::Stage::Pixel, reg, &color.red, 1);
}

void BFPCDevice::SetVSLightPosition(int reg, const Light& light)
{
    const BFVector4 values[] = {Extend(light.modelPosition, 1 / light.modelRange)};
    SetVSVectors(reg, values);
}

void BFPCDevice::SetVSLightDirection(int reg, const Light& light)
{
    const BFVector4 values[] = {Extend(light.modelDirection, 1)};
    SetVSVectors(reg, values);
}

void BFPCDevice::SetPSLightPositionAndEye(int reg, const Light& light)
{
    const BFVector4 values[] = {Extend(light.modelPosition, 1 / light.modelRange),
                                Extend(mTransforms.GetEyePosition(), 1)};
    SetPSVectors(reg, values);
}

void BFPCDevice::SetPSLightDirectionAndEye(int reg, const Light& light)
{
    const BFVector4 values[] = {Extend(-light.modelDirection, 1), Extend(mTransforms.GetEyePosition(), 1)};
    SetPSVectors(reg, values);
}

void BFPCDevice::SetPSLightAll(int reg, const Light& light)
{
    const BFVector4 values[] = {Extend(light.modelPosition, 1 / light.modelRange),
                                Extend(light.modelDirection, 0), Extend(mTransforms.GetEyePosition(), 1)};
    SetPSVectors(reg, values);
}
