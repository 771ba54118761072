#pragma once

#include "common/code/render/BFPCLightShaders.h"
#include "common/code/render/BFPCShaders.h"
#include "common/code/render/BFPCTransformState.h"
#include "common/code/render/BFPCVertexFormat.h"
#include "common/code/scene/nodes/BFLightRegistry.h"
#include "common/code/scene/view/BFSurface.h"

#include <optional>

class BFRenderer;

inline BFVector4 Extend(const BFVector3& v, float w) // packs a shader register
{
    return {v.x, v.y, v.z, w};
}

// The graphics device as materials use it. It caches the device's state, so that a pass can set everything it
// needs without redundant calls. The values of states, filters and addresses are those of gfx.
class BFPCDevice {
public:
    struct Filters {
        std::uint32_t min = gfx::NoFilter, mag = gfx::NoFilter, mip = gfx::NoFilter;
    };
    struct Addresses {
        std::uint32_t u = gfx::Wrap, v = gfx::Wrap;
    };
    using Light = BFLightRegistry::Entry; // transformed to object space

    BFPCDevice(gfx::Device& device, BFRenderer& renderer);
    BFPCDevice(const BFPCDevice&) = delete;
    BFPCDevice& operator=(const BFPCDevice&) = delete;

    // Creates all shaders and their lookup tables unless they exist. The first call takes about a second.
    void RestoreDeviceObjects();
    void ResetRenderStates(); // call it after other code has drawn on the device

    gfx::Device& GetDevice() const { return mDevice; }
    BFPCTransformState& GetTransforms() { return mTransforms; }
    BFPCShaderFactory& GetShaderFactory() { return mShaderFactory; }
    BFPCShaders& GetShaders() const { return *mShaders; }
    const BFPCLightShaders* GetLightShaders() const { return mLightShaders.get(); } // null if unsupported
    bool HasHardwareShadowMaps() const;
    gfx::Filter GetShadowMapFilter() const { return HasHardwareShadowMaps() ? gfx::Linear : gfx::Point; }

    void SetCullMode(std::uint32_t mode);
    void SetMirrored(bool mirrored) { mIsMirrored = mirrored; } // reverses the winding order
    void SetBehindAll(bool on) { mIsBehindAll = on; }           // forces depth tests, disables depth writes
    void SetBlend(bool enable, std::uint32_t source = gfx::One, std::uint32_t destination = gfx::One);
    void SetAlphaTest(bool enable, std::uint32_t function = gfx::Greater, std::uint32_t reference = 0);
    void SetDepth(bool enable, std::uint32_t function, bool write, float bias);
    void SetDepthWrite(bool write);
    void SetShadowBias(float bias, float slopeScaled); // 0 except while rendering a shadow map

    // In the monochrome view, binds the linked texture instead, if any. Null leaves the stage unchanged.
    void SetTexture(int stage, BFSurface* texture);
    bool IsBound(const BFSurface& texture) const;
    void ResetTextureStages(); // unbinds all textures
    void SetFilters(int stage, const Filters& filters);
    void SetAddress(int stage, const Addresses& addresses);
    void SetMipLodBias(float bias);     // applies to all stages
    void SetMaxAnisotropy(int samples); // affects later SetFilters calls
    void SetBumpEnvMatrix(int stage, const std::array<float, 4>& matrix, float scale, float offset);

    void SetVertexFormat(const BFPCShader& shader, int format);
    void SetPixelShader(const BFPCPixelShader& shader); // its grey variant in the monochrome view

    // Shader constants, starting at a register.
    void SetVSVectors(int reg, std::span<const BFVector4> values);
    void SetPSVectors(int reg, std::span<const BFVector4> values);
    void SetVSMatrix(int reg, const BFMatrix& matrix) { SetVSVectors(reg, {&matrix.r0, 4}); }
    void SetVSColor(int reg, const BFColor& color);
    void SetPSColor(int reg, const BFColor& color);
    void SetVSLightPosition(int reg, const Light& light); // also writes 1 / range
    void SetVSLightDirection(int reg, const Light& light);
    void SetPSLightPositionAndEye(int reg, const Light& light);
    void SetPSLightDirectionAndEye(int reg, const Light& light); // the direction points to the light
    void SetPSLightAll(int reg, const Light& light);             // position, direction and eye

    // Lookup tables for shaders; see BFDirect3DSurface.
    BFRef<BFSurface> CreateTable(std::uint32_t width, std::uint32_t height); // the caller fills it
    BFSurface* GetAttenMap2D() const { return mAttenMap2D.Get(); }
    BFSurface* GetAttenMap1D() const { return mAttenMap1D.Get(); }
    BFSurface* GetFalloffMap() const { return mFalloffMap.Get(); } // circular, for spot lights
    BFSurface* GetSquareFalloffMap() const { return mSquareFalloffMap.Get(); }

private:
    struct Stage {
        BFRef<BFSurface> surface;
        gfx::Texture* texture = nullptr;
        std::array<std::optional<std::uint32_t>, std::size_t(gfx::Sampler::Count)> states;
    };

    void Set(gfx::State state, std::uint32_t value);
    void Set(int stage, gfx::Sampler state, std::uint32_t value);

    gfx::Device& mDevice;
    BFRenderer& mRenderer;
    BFPCTransformState mTransforms{mDevice};
    BFPCShaderFactory mShaderFactory;
    std::unique_ptr<BFPCShaders> mShaders;
    std::unique_ptr<BFPCLightShaders> mLightShaders;
    std::array<std::unique_ptr<gfx::Declaration>, kVertexFormatCount> mDeclarations;
    BFRef<BFSurface> mAttenMap2D, mAttenMap1D, mFalloffMap, mSquareFalloffMap;

    std::array<std::optional<std::uint32_t>, std::size_t(gfx::State::Count)> mStates;
    std::array<Stage, gfx::kStages> mStages;
    int mFormat = -1;
    BFPCShader mVertexShader, mPixelShader;
    bool mIsMirrored = false;
    bool mIsBehindAll = false;
    float mMipLodBias = 0;
    int mMaxAnisotropy = 1;
};
