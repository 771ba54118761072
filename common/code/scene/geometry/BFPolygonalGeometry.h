/*
 * Declares triangle geometry with pooled positions, and a variant that adds strips. Vertices hold
 * indices into a pool that the owning model hands over with SetVertexPool, so moving one pooled
 * position moves every vertex that refers to it. Face planes do not follow by themselves and need
 * ComputeFacePlanes.
 */
#pragma once

#include "common/code/core/BFIntersect.h"
#include "common/code/scene/geometry/BFModelGeometry.h"
#include "common/code/scene/geometry/BFVertexPool.h"

// Triangles of a model. Their vertices refer to positions in the model's vertex pool.
class BFPolygonalGeometry : public BFModelGeometry {
public:
    explicit BFPolygonalGeometry(std::uint32_t omissions = 0) : BFPolygonalGeometry(kTriangles, omissions) {}
    BFPolygonalGeometry(std::uint32_t vertexCount, std::uint32_t faceCount, std::uint32_t omissions);
    BFRef<BFGeometry> Copy(std::uint32_t shareMask) const override;

    void SetVertexPool(std::shared_ptr<BFVertexPool> pool) { mPool = std::move(pool); }
    const BFVertexPool* GetVertexPool() const { return mPool.get(); }
    bool HasSoundIndices() const override;

    // Needs a pool and a valid vertex, as neither is checked. The reference points into the pool's
    // vector, so resizing the pool can invalidate it.
    const BFVector3& GetPosition(std::uint32_t vertex) const
    {
        return mPool->positions[Get<kPoolIndices>()[vertex]];
    }
    BFTriangle GetTriangle(std::uint32_t face) const;
    void CollectPositions(std::vector<BFVector3>& positions) const override;
    void ComputeFacePlanes();
    void IntersectRayLocal(const BFRay& ray, BFRayPick& pick, const BFTransform& world) override;

    bool ReadBinary(std::istream& in) override;
    bool WriteBinary(std::ostream& out) override;

    std::vector<std::uint8_t> mBytes; // unused, but preserved in files

protected:
    BFPolygonalGeometry(Kind kind, std::uint32_t omissions);
    BFPolygonalGeometry(const BFPolygonalGeometry& source, std::uint32_t shareMask);

private:
    // Shared ownership keeps the positions alive for this geometry even after the model that
    // supplied them is gone.
    std::shared_ptr<BFVertexPool> mPool;
};

// Polygonal geometry that also has triangle strips, for the renderer.
class BFPolygonalGeometryEx : public BFPolygonalGeometry {
public:
    explicit BFPolygonalGeometryEx(std::uint32_t omissions = 0) : BFPolygonalGeometryEx(kStrips, omissions) {}
    BFRef<BFGeometry> Copy(std::uint32_t shareMask) const override;

protected:
    BFPolygonalGeometryEx(Kind kind, std::uint32_t omissions);
    BFPolygonalGeometryEx(const BFPolygonalGeometryEx& source, std::uint32_t shareMask)
        : BFPolygonalGeometry(source, shareMask)
    {
    }
};
