#pragma once

#include "common/code/scene/geometry/BFPolygonalModelBase.h"

// A model whose triangles also come as strips. Most models are of this kind.
class BFPolygonalModel : public BFPolygonalModelBase {
public:
    Code GetCode() const override { return kStripped; }
    BFRef<BFGeometryNode> Clone(std::uint32_t shareMask) override;
    BFRef<BFGeometry> NewGeometry() const override;

    // Of the shapes there is only the box.
    void BuildCone(std::uint32_t, int, float, float) override {}
    void BuildCylinder(std::uint32_t, int, float, float) override {}
    void BuildCapsule(const BFVector3&, const BFVector3&, float) override {}
    void BuildSphere(std::uint32_t, float) override {}
    void BuildBox(const BFVector3& halfSize) override;
};
