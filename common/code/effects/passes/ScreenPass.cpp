#include "common/code/effects/passes/ScreenPass.h"

#include "common/code/render/BFDirect3DRenderer.h"
#include "common/code/render/BFPCDevice.h"

bool ScreenPass::Initialize()
{
    mVertices =
        mRenderer.GetPCDevice().GetShaderFactory().CreateVertexShaderFromCode("PostProcess.hlsl", "vsScreen");
    return mVertices != nullptr;
}

void ScreenPass::Draw(const Step& step) const
{
    constexpr std::uint32_t kWhite = 0xFFFFFFFF;
    static constexpr BFDynamicVertex kCorners[] = {{{-1, 1, 0}, kWhite, 0, 0},
                                                   {{1, 1, 0}, kWhite, 1, 0},
                                                   {{1, -1, 0}, kWhite, 1, 1},
                                                   {{-1, -1, 0}, kWhite, 0, 1}};
    static constexpr std::uint16_t kTriangles[] = {0, 1, 2, 0, 2, 3};
    DrawMesh(step, kCorners, kTriangles);
}

void ScreenPass::DrawMesh(const Step& step, std::span<const BFDynamicVertex> corners,
                          std::span<const std::uint16_t> triangles) const
{
    constexpr int kVertexFormat = 0; // the format of BFDynamicVertex
    BFPCDevice& device = mRenderer.GetPCDevice();
    device.SetCullMode(gfx::CullNone);
    device.SetDepth(false, gfx::Always, false, 0);
    device.SetDepthWrite(false);
    device.SetAlphaTest(false);
    device.SetBlend(step.adds);
    int stage = 0;
    for (const Texture& texture : step.textures) {
        device.SetTexture(stage, texture.surface);
        device.SetFilters(stage, {texture.filter, texture.filter, gfx::NoFilter});
        device.SetAddress(stage++, {gfx::Clamp, gfx::Clamp});
    }
    BFVector4 shift;
    if (stage > 0) {
        const BFSurface& first = *step.textures.begin()->surface;
        shift = {step.shift / float(first.GetWidth()), step.shift / float(first.GetHeight()), 0, 0};
    }
    device.SetVSVectors(0, {&shift, 1});
    if (step.constants.size() > 0) {
        device.SetPSVectors(0, step.constants);
    }
    device.SetVertexFormat(mVertices, kVertexFormat);
    device.SetPixelShader(step.pixels);
    mRenderer.GetDrawManager().DrawTriangles(corners, triangles);
}
