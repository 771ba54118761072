#include "common/code/effects/WorldTriangles.h"

#include "common/code/render/BFDirect3DRenderer.h"
#include "common/code/render/BFPCDevice.h"
#include "common/code/scene/geometry/BFProjectedMesh.h"

void WorldTriangles::AddQuad(const std::array<BFDynamicVertex, 4>& corners)
{
    const std::size_t first = mCorners.size();
    mCorners.insert(mCorners.end(), corners.begin(), corners.end());
    for (const std::size_t corner : {0, 1, 2, 0, 2, 3}) {
        mTriangles.push_back(std::uint16_t(first + corner));
    }
}

void WorldTriangles::AddMesh(const BFProjectedMesh& mesh)
{
    const std::size_t first = mCorners.size();
    for (const BFProjectedMesh::Vertex& vertex : mesh.vertices) {
        mCorners.push_back({vertex.position, vertex.colour, vertex.texture.x, vertex.texture.y});
    }
    for (const std::uint16_t index : mesh.indices) {
        mTriangles.push_back(std::uint16_t(first + index));
    }
}

void WorldTriangles::Draw(BFSurface& texture, Blend blend)
{
    BFDirect3DRenderer& renderer = *BFDirect3DRenderer::Get();
    BFPCDevice& device = renderer.GetPCDevice();
    const bool hasFog = blend != kReplaces && renderer.IsFogOn(), isGrey = renderer.GetAlternateVision();
    const BFDirect3DRenderer::Fog fog = renderer.GetFog();
    if (blend == kDarkens) {
        renderer.SetAlternateVision(false); // otherwise white would tint the background again
    }
    if (hasFog && blend != kMixes) { // in thick fog, the triangles must be invisible
        BFDirect3DRenderer::Fog own = fog;
        own.color = blend == kDarkens ? BFColor{1, 1, 1, 1} : BFColor{0, 0, 0, 1};
        renderer.SetFog(own);
    }
    renderer.SetWorldMatrix({});
    device.SetCullMode(gfx::CullNone);
    static constexpr std::pair<gfx::Blend, gfx::Blend> kBlends[] = {{gfx::One, gfx::Zero},
                                                                    {gfx::SrcAlpha, gfx::InvSrcAlpha},
                                                                    {gfx::SrcAlpha, gfx::One},
                                                                    {gfx::DestColor, gfx::Zero}};
    device.SetBlend(blend != kReplaces, kBlends[blend].first, kBlends[blend].second);
    device.SetAlphaTest(false);
    device.SetDepth(true, gfx::LessEqual, false, 0);
    device.SetTexture(0, &texture);
    device.SetFilters(0, {gfx::Linear, gfx::Linear, gfx::NoFilter});
    device.SetAddress(0, {gfx::Wrap, gfx::Clamp});
    const BFPCVertexShader& vertices = device.GetShaders().vsDiffuse;
    device.SetVertexFormat(hasFog ? vertices.fog : vertices.plain, 0);
    device.SetPixelShader(device.GetShaders().psTextureModulate);
    renderer.GetDrawManager().DrawTriangles(mCorners, mTriangles);
    if (hasFog) {
        renderer.SetFog(fog);
    }
    renderer.SetAlternateVision(isGrey);
    mCorners.clear();
    mTriangles.clear();
}
