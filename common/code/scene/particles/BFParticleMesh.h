#pragma once

#include "common/code/scene/nodes/BFGeometryNode.h"
#include "common/code/scene/particles/BFParticleGeometry.h"
#include "common/code/scene/particles/BFTriParticleGeometry.h"

// Draws the sprites of an emitter. They are in world space, whatever the transform of the node.
class BFParticleMesh : public BFGeometryNode {
public:
    BFParticleMesh() : BFGeometryNode(kParticleMesh) {}
    BFRef<BFGeometryNode> Clone(std::uint32_t shareMask) override;
    BFRef<BFGeometry> NewGeometry() const override { return BFRef<BFGeometry>::Take(new BFParticleGeometry); }

    void SetDrawCount(std::uint32_t count); // number of living particles
    void ComputeWorldTransform() override;

protected:
    bool IsDrawn(const BFGeometry& geometry) const override
    {
        return static_cast<const BFParticleGeometry&>(geometry).mDrawCount > 0;
    }
};

// Draws the triangles of an emitter.
class BFTriParticleMesh : public BFGeometryNode {
public:
    BFTriParticleMesh() : BFGeometryNode(kTriParticleMesh) {}
    BFRef<BFGeometryNode> Clone(std::uint32_t shareMask) override;
    BFRef<BFGeometry> NewGeometry() const override
    {
        return BFRef<BFGeometry>::Take(new BFTriParticleGeometry);
    }

    void SetDrawCount(std::uint32_t count);
    void ComputeWorldTransform() override;
    BFBox GetLocalBox() override; // encloses only the centres
    bool IntersectRay(const BFRay&, BFRayPick&) override { return false; }
};
