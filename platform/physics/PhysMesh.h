#pragma once

#include "platform/physics/PhysShape.h"

#include <array>
#include <optional>

struct PhysSubpart {
    const float* vertices; // three floats each
    int vertexCount;
    std::span<const std::uint16_t> indices; // the last two are the surface words
    bool strip;
};

// Static triangles, in one tree for all subparts. Triangles without area are left out.
class PhysMesh : public PhysShape {
public:
    PhysMesh() : PhysShape(PhysShapeKind::Mesh) {}

    void AddSubpart(const PhysSubpart& subpart);
    void Build();
    int GetTriangleCount() const { return int(mSubparts.size()); }
    std::array<BFVector3, 3> GetTriangle(int triangle) const;
    int GetSubpart(int triangle) const { return mSubparts[std::size_t(triangle)]; }
    std::uint16_t GetSurfaceWord(int subpart, int which) const; // 0 surface value, 1 room * 256 | material
    // The far corner of the neighbouring triangle beyond an edge; none at the rim of the mesh.
    std::optional<BFVector3> GetCornerBeyond(int triangle, int edge) const;

private:
    static constexpr int kRim = -1;

    void FindNeighbours();

    std::vector<BFVector3> mVertices;
    std::vector<int> mCorners;  // three for each triangle
    std::vector<int> mBeyond;   // for the edge from each corner: the far corner of the neighbour, or kRim
    std::vector<int> mSubparts; // the subpart of each triangle
    std::vector<std::array<std::uint16_t, 2>> mSurfaceWords; // two words for each subpart
};
