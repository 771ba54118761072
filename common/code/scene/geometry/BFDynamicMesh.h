#pragma once

#include "common/code/scene/geometry/BFDynamicGeometry.h"
#include "common/code/scene/nodes/BFGeometryNode.h"

// Rectangles on the screen for movies, the interface and screen effects. Never culled.
class BFDynamicMesh : public BFGeometryNode {
public:
    struct TextureArea { // one per texture set
        BFVector2 origin{}, extent{1, 1};
    };

    BFDynamicMesh() : BFDynamicMesh(kDynamicMesh) {}
    BFRef<BFGeometryNode> Clone(std::uint32_t shareMask) override;
    BFRef<BFGeometry> NewGeometry() const override { return BFRef<BFGeometry>::Take(new BFDynamicGeometry); }

    // Replaces all parts with a grid between two opposite corners.
    void BuildGrid(const BFVector2& from, const BFVector2& to, std::uint32_t columns, std::uint32_t rows,
                   std::span<const TextureArea> textures);

protected:
    explicit BFDynamicMesh(BFNodeType type) : BFGeometryNode(type) { SetCulled(false); }

    BFDynamicGeometry& StartGrid(std::uint32_t vertices, std::size_t textureSets);
};

// Draws the grid as one triangle strip with shared corners, which can be moved to distort it.
class BFDynamicMeshEx : public BFDynamicMesh {
public:
    BFDynamicMeshEx() : BFDynamicMesh(kDynamicMeshEx) {}
    BFRef<BFGeometryNode> Clone(std::uint32_t shareMask) override;
    BFRef<BFGeometry> NewGeometry() const override
    {
        return BFRef<BFGeometry>::Take(new BFDynamicGeometryEx);
    }

    void BuildStripGrid(const BFVector2& from, const BFVector2& to, std::uint32_t columns, std::uint32_t rows,
                        std::span<const TextureArea> textures);
};
