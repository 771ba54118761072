/*
 * Clones the two particle meshes, passes the number of living particles on to their geometries,
 * and replaces the node's world matrix with a default one so that its transform does not move the
 * particles.
 */
#include "common/code/scene/particles/BFParticleMesh.h"

BFRef<BFGeometryNode> BFParticleMesh::Clone(std::uint32_t shareMask)
{
    auto copy = BFRef<BFParticleMesh>::Take(new BFParticleMesh);
    copy->CopyGeometryNode(*this, shareMask);
    copy->RefreshNoHook();
    return copy;
}

// The cast is unchecked: each submesh must be a BFParticleGeometry, the type that NewGeometry
// creates.
void BFParticleMesh::SetDrawCount(std::uint32_t count)
{
    for (const BFRef<BFGeometry>& geometry : mSubMeshes) {
        static_cast<BFParticleGeometry&>(*geometry).mDrawCount = count;
    }
}

void BFParticleMesh::ComputeWorldTransform()
{
    BFGeometryNode::ComputeWorldTransform();
    // Must follow the base call, so that this matrix is the one that stays.
    SetWorldMatrix({});
}

BFRef<BFGeometryNode> BFTriParticleMesh::Clone(std::uint32_t shareMask)
{
    auto copy = BFRef<BFTriParticleMesh>::Take(new BFTriParticleMesh);
    copy->CopyGeometryNode(*this, shareMask);
    copy->RefreshNoHook();
    return copy;
}

void BFTriParticleMesh::SetDrawCount(std::uint32_t count)
{
    for (const BFRef<BFGeometry>& geometry : mSubMeshes) {
        static_cast<BFTriParticleGeometry&>(*geometry).mDrawCount = count;
    }
}

void BFTriParticleMesh::ComputeWorldTransform()
{
    BFGeometryNode::ComputeWorldTransform();
    SetWorldMatrix({});
}

BFBox BFTriParticleMesh::GetLocalBox()
{
    BFBox box = BFXformObject::GetLocalBox();
    // Adds each stored centre, whatever the draw count, to the box of the base class.
    for (const BFRef<BFGeometry>& geometry : mSubMeshes) {
        std::ranges::for_each(geometry->Get<kTriangleCentres>(),
                              [&](const BFVector3& p) { box.AddPoint(p); });
    }
    return box;
}
