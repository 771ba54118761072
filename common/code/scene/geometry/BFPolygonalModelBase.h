#pragma once

#include "common/code/scene/geometry/BFPolygonalGeometry.h"
#include "common/code/scene/nodes/BFModelNode.h"

// A model made of triangles. All parts share one pool of positions.
class BFPolygonalModelBase : public BFModelNode {
public:
    Code GetCode() const override { return kIndexed; }
    BFRef<BFGeometryNode> Clone(std::uint32_t shareMask) override; // kPoolLink's bit shares the pool
    BFRef<BFGeometry> NewGeometry() const override;

    BFPolygonalGeometry& GetPart(std::uint32_t index) const
    {
        return static_cast<BFPolygonalGeometry&>(*GetSubMesh(index)); // AdoptSubMesh accepts no others
    }

    std::vector<BFVector3>& GetPositions() { return mPool->positions; }
    const std::shared_ptr<BFVertexPool>& GetVertexPool() const { return mPool; }
    void SetVertexPoolSize(std::uint32_t count) { mPool->positions.resize(count); }
    // Assigns three positions of the pool to the three vertices of a face.
    void SetTriangle(std::uint32_t subMesh, std::uint32_t face, const BFIndexedFace& positions,
                     const BFIndexedFace& vertices);
    BFTriangle GetTriangle(std::uint32_t subMesh, std::uint32_t face) const override;
    bool HasSoundIndices() const; // checks all parts; loaders must call this

    BFBox GetLocalBox() override;
    void ResetTransform() override; // moves the positions, so that the model stays in place
    void ComputeLocalSphere() override;

    bool ReadBinary(std::istream& in) override;
    bool WriteBinary(std::ostream& out) override;

    // These replace all parts with a simple shape. An axis is 0, 1 or 2; angles are in degrees.
    virtual void BuildCone(std::uint32_t segments, int axis, float angle, float length); // tip at the origin
    virtual void BuildCylinder(std::uint32_t segments, int axis, float radius, float halfLength); // no caps
    virtual void BuildCapsule(const BFVector3& start, const BFVector3& way, float radius);
    virtual void BuildSphere(std::uint32_t segments, float radius);
    virtual void BuildBox(const BFVector3& halfSize);
    void BuildCube(float halfSize) { BuildBox({halfSize, halfSize, halfSize}); }

protected:
    void AdoptSubMesh(BFGeometry& geometry) override;
    void CopyPolygonalModel(const BFPolygonalModelBase& source, std::uint32_t shareMask);

private:
    BFPolygonalGeometry& StartShape(std::uint32_t positions, std::uint32_t vertices, std::uint32_t faces);
    void FinishShape();

    std::shared_ptr<BFVertexPool> mPool = std::make_shared<BFVertexPool>();
};
