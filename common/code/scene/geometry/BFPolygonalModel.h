#pragma once

#include "common/code/scene/geometry/BFPolygonalModelBase.h"

// A model that also has its triangles as strips. Most models are of this class.
class BFPolygonalModel : public BFPolygonalModelBase {
public:
    Code GetCode() const override { return kStripped; }
    BFRef<BFGeometryNode> Clone(std::uint32_t shareMask) override;
    BFRef<BFGeometry> NewGeometry() const override;

    // Only boxes are supported.
    void BuildCone(std::uint32_t, int, float, float) override {}
    void BuildCylinder(std::uint32_t, int, float, float) override {}
    void BuildCapsule(const BFVector3&, const BFVector3&, float) override {}
    void BuildSphere(std::uint32_t, float) override {}
    void BuildBox(const BFVector3& halfSize) override;
};
