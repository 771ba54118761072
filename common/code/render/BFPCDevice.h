#pragma once

#include "common/code/render/BFPCLightShaders.h"
#include "common/code/render/BFPCShaders.h"
#include "common/code/render/BFPCTransformState.h"
#include "common/code/render/BFPCVertexFormat.h"
#include "common/code/scene/nodes/BFLightRegistry.h"
#include "common/code/scene/view/BFSurface.h"

#include <optional>

class BFRenderer;

inline BFVector4 Extend(const BFVector3& v, float w) // to a register of a shader
{
    return {v.x, v.y, v.z, w};
}

// What materials draw with. It remembers what the graphics device is set to, so that a pass can set all that
// it needs and nothing is set twice. The numbers of states, filters and addresses are those of gfx.
class BFPCDevice {
public:
    struct Filters {
        std::uint32_t min = gfx::NoFilter, mag = gfx::NoFilter, mip = gfx::NoFilter;
    };
    struct Addresses {
        std::uint32_t u = gfx::Wrap, v = gfx::Wrap;
    };
    using Light = BFLightRegistry::Entry; // with its place in the space of the object

    BFPCDevice(gfx::Device& device, BFRenderer& renderer);
    BFPCDevice(const BFPCDevice&) = delete;
    BFPCDevice& operator=(const BFPCDevice&) = delete;

    // All shaders and the tables that they look up, if it has none yet. The first time takes about a second.
    void RestoreDeviceObjects();
    void ResetRenderStates(); // also when something else has drawn on the device

    gfx::Device& GetDevice() const { return mDevice; }
    BFPCTransformState& GetTransforms() { return mTransforms; }
    BFPCShaderFactory& GetShaderFactory() { return mShaderFactory; }
    BFPCShaders& GetShaders() const { return *mShaders; }
    const BFPCLightShaders* GetLightShaders() const
    {
        return mLightShaders.get();
    } // null: too much for the device
    bool HasHardwareShadowMaps() const;
    gfx::Filter GetShadowMapFilter() const { return HasHardwareShadowMaps() ? gfx::Linear : gfx::Point; }

    void SetCullMode(std::uint32_t mode);
    void SetMirrored(bool mirrored) { mIsMirrored = mirrored; } // clockwise is counter-clockwise from now on
    void SetBehindAll(bool on) { mIsBehindAll = on; }           // tests depth, whatever the material wants
    void SetBlend(bool enable, std::uint32_t source = gfx::One, std::uint32_t destination = gfx::One);
    void SetAlphaTest(bool enable, std::uint32_t function = gfx::Greater, std::uint32_t reference = 0);
    void SetDepth(bool enable, std::uint32_t function, bool write, float bias);
    void SetDepthWrite(bool write);
    void SetShadowBias(float bias, float slopeScaled); // while a shadow map is drawn, else 0

    // In the monochrome view its linked texture takes its place. Null leaves the stage as it is.
    void SetTexture(int stage, BFSurface* texture);
    bool IsBound(const BFSurface& texture) const;
    void ResetTextureStages(); // nothing is bound any more
    void SetFilters(int stage, const Filters& filters);
    void SetAddress(int stage, const Addresses& addresses);
    void SetMipLodBias(float bias);     // of all stages
    void SetMaxAnisotropy(int samples); // of what is set from now on
    void SetBumpEnvMatrix(int stage, const std::array<float, 4>& matrix, float scale, float offset);

    void SetVertexFormat(const BFPCShader& shader, int format);
    void SetPixelShader(const BFPCPixelShader& shader); // its grey twin in the monochrome view

    // Constants, from a register on.
    void SetVSVectors(int reg, std::span<const BFVector4> values);
    void SetPSVectors(int reg, std::span<const BFVector4> values);
    void SetVSMatrix(int reg, const BFMatrix& matrix) { SetVSVectors(reg, {&matrix.r0, 4}); }
    void SetVSColor(int reg, const BFColor& color);
    void SetPSColor(int reg, const BFColor& color);
    void SetVSLightPosition(int reg, const Light& light); // and 1 / range
    void SetVSLightDirection(int reg, const Light& light);
    void SetPSLightPositionAndEye(int reg, const Light& light);
    void SetPSLightDirectionAndEye(int reg, const Light& light); // the way to the light
    void SetPSLightAll(int reg, const Light& light);             // position, direction and eye

    // Tables that shaders look up; see BFDirect3DSurface.
    BFRef<BFSurface> CreateTable(std::uint32_t width, std::uint32_t height); // to be filled
    BFSurface* GetAttenMap2D() const { return mAttenMap2D.Get(); }
    BFSurface* GetAttenMap1D() const { return mAttenMap1D.Get(); }
    BFSurface* GetFalloffMap() const { return mFalloffMap.Get(); } // round, for spot lights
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
