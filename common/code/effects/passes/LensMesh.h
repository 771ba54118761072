#pragma once

#include "common/code/core/BFRef.h"
#include "common/code/render/material/BFPCMaterialDesc.h"
#include "common/code/scene/geometry/BFDynamicMesh.h"

// A textured mesh over the view or a part of it.
class LensMesh {
public:
    using Desc = BFPCMaterialDescEx;
    using Area = BFDynamicMesh::TextureArea; // one for each texture of the material

    static Desc GetDesc(); // describes a transparent overlay
    static BFRef<BFSurface> GetTexture(const char* file);

    LensMesh() = default;
    LensMesh(const Desc& desc, std::span<const Area> areas, const BFVector2& from = {0, 0},
             const BFVector2& to = {1, 1});
    // The opacity of its vertices may vary; they are counted from top to bottom, then from left to right.
    static LensMesh MakeGrid(const Desc& desc, std::span<const Area> areas, std::uint32_t columns,
                             std::uint32_t rows);

    void SetArea(const Area& area); // applies to the first texture
    void FoldTexture();             // mirrors the first texture where it would repeat
    void SetColours(std::span<const std::uint32_t> argb);
    void SetColour(std::uint32_t argb);
    BFPCPrimitive& GetMaterial() const { return *mMesh->GetSubMesh(0)->GetMaterial(); }
    void Draw(float opacity = 1) const;

private:
    LensMesh(BFRef<BFDynamicMesh> mesh, const Desc& desc);

    BFRef<BFDynamicMesh> mMesh;
};
