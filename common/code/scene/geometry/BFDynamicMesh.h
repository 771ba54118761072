#pragma once

#include "common/code/scene/geometry/BFDynamicGeometry.h"
#include "common/code/scene/nodes/BFGeometryNode.h"

// Rectangles on the screen, for films, the interface and effects of the view. Always drawn, wherever the
// camera is.
class BFDynamicMesh : public BFGeometryNode {
public:
    struct TextureArea { // one a texture set
        BFVector2 origin{}, extent{1, 1};
    };

    BFDynamicMesh() : BFDynamicMesh(kDynamicMesh) {}
    BFRef<BFGeometryNode> Clone(std::uint32_t shareMask) override;
    BFRef<BFGeometry> NewGeometry() const override { return BFRef<BFGeometry>::Take(new BFDynamicGeometry); }

    // Fills the area from one corner to the other, which becomes the only part.
    void BuildGrid(const BFVector2& from, const BFVector2& to, std::uint32_t columns, std::uint32_t rows,
                   std::span<const TextureArea> textures);

protected:
    explicit BFDynamicMesh(BFNodeType type) : BFGeometryNode(type) { SetCulled(false); }

    BFDynamicGeometry& StartGrid(std::uint32_t vertices, std::size_t textureSets);
};

// The same, as one strip of triangles: the corners between rectangles can be moved.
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
