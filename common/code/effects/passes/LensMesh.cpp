/*
 * Builds textured meshes for overlays and draws them fixed to the screen. The constructors join a
 * grid with a material; the setters then rewrite vertex data in place and mark it as changed,
 * without building a new mesh. A default-constructed object has no mesh, so one must be assigned
 * before it is changed or drawn.
 */
#include "common/code/effects/passes/LensMesh.h"

#include "common/code/render/BFDirect3DRenderer.h"
#include "common/code/scene/nodes/BFDrawCategory.h"
#include "common/code/scene/view/BFSurfaceManager.h"

#include <cmath>

LensMesh::Desc LensMesh::GetDesc()
{
    Desc desc;
    desc.SetState(Desc::kPrivate, true);
    desc.SetDepthState(false, Desc::kDepthLessEqual, false, 0);
    desc.SetBlend(Desc::kSrcAlpha, Desc::kInvSrcAlpha);
    // Drops pixels with an alpha of 0 or 1 out of 255, which would hardly show.
    desc.SetAlphaTest(true, Desc::kGreaterEqual, 2);
    return desc;
}

BFRef<BFSurface> LensMesh::GetTexture(const char* file)
{
    return BFRenderer::Get()->GetSurfaceManager().GetTexture(file, BFPerformanceType::Effect);
}

LensMesh::LensMesh(BFRef<BFDynamicMesh> mesh, const Desc& desc) : mMesh(std::move(mesh))
{
    mMesh->GetSubMesh(0)->SetMaterial(BFRenderer::Get()->FindOrCreateMaterial(desc).Get());
}

LensMesh::LensMesh(const Desc& desc, std::span<const Area> areas, const BFVector2& from, const BFVector2& to)
{
    auto mesh = BFRef<BFDynamicMesh>::Take(new BFDynamicMesh);
    mesh->BuildGrid(from, to, 1, 1, areas);
    *this = LensMesh(std::move(mesh), desc);
}

LensMesh LensMesh::MakeGrid(const Desc& desc, std::span<const Area> areas, std::uint32_t columns,
                            std::uint32_t rows)
{
    auto mesh = BFRef<BFDynamicMeshEx>::Take(new BFDynamicMeshEx);
    mesh->BuildStripGrid({0, 0}, {1, 1}, columns, rows, areas);
    return LensMesh(std::move(mesh), desc);
}

// Writes two opposite corners of the area to vertices 0 and 1 only. A mesh from MakeGrid has more
// vertices, and the others would keep their old coordinates.
void LensMesh::SetArea(const Area& area)
{
    BFGeometry& geometry = *mMesh->GetSubMesh(0);
    geometry.SetVertexUV(0, area.origin, 0);
    geometry.SetVertexUV(1, area.origin + area.extent, 0);
    geometry.MarkChanged(kTextureSets);
}

void LensMesh::FoldTexture()
{
    BFGeometry& geometry = *mMesh->GetSubMesh(0);
    for (BFVector2& place : geometry.Get<kTextureSets>()[0]) {
        // Maps 0, 0.5, 1, 1.5, 2 to 0, 0.5, 1, 0.5, 0. Only vertices are moved, so the mesh needs
        // some exactly at 1 for the mirror line.
        place = {1 - std::abs(1 - place.x), 1 - std::abs(1 - place.y)};
    }
    geometry.MarkChanged(kTextureSets);
}

// Expects one colour for each vertex, in the order given for MakeGrid, and no more than that, as
// the copy does not check the length.
void LensMesh::SetColours(std::span<const std::uint32_t> argb)
{
    BFGeometry& geometry = *mMesh->GetSubMesh(0);
    std::ranges::copy(argb, geometry.Get<kPackedColours>().begin());
    geometry.MarkChanged(kPackedColours);
}

void LensMesh::SetColour(std::uint32_t argb)
{
    static_cast<BFDynamicGeometry&>(*mMesh->GetSubMesh(0)).FillColours(argb);
}

void LensMesh::Draw(float opacity) const
{
    BFDirect3DRenderer& renderer = *BFDirect3DRenderer::Get();
    renderer.Begin2DPass();
    // The fade belongs to the renderer, so it is put back afterwards, or later drawing would
    // become transparent too.
    const float fade = renderer.GetDrawFade();
    renderer.SetDrawFade(opacity);
    BFCamera camera; // fixed to the screen, not to the view
    camera.mCulling = false;
    mMesh->Draw(camera, kEffectCategory);
    renderer.SetDrawFade(fade);
}
