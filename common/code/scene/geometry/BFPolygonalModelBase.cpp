/*
 * Implements a model whose parts all read their positions from one pool. The pool reaches a part
 * when AdoptSubMesh takes it in, so it must exist before parts are added or copied. Whatever moves
 * positions must also renew the face planes and bounds derived from them.
 */
#include "common/code/scene/geometry/BFPolygonalModelBase.h"

#include "common/code/core/BFBinaryStream.h"

#include <cassert>

namespace {

const BFModelKind kKind(BFModelNode::kIndexed, []() -> BFRef<BFModelNode> {
    return BFRef<BFPolygonalModelBase>::Take(new BFPolygonalModelBase);
});

} // namespace

BFRef<BFGeometryNode> BFPolygonalModelBase::Clone(std::uint32_t shareMask)
{
    auto copy = BFRef<BFPolygonalModelBase>::Take(new BFPolygonalModelBase);
    copy->CopyPolygonalModel(*this, shareMask);
    return copy;
}

void BFPolygonalModelBase::CopyPolygonalModel(const BFPolygonalModelBase& source, std::uint32_t shareMask)
{
    // Must come before CopyModel: the copied parts get their pool from mPool, and would otherwise
    // be tied to the wrong one.
    mPool = shareMask >> kPoolLink & 1 ? source.mPool : std::make_shared<BFVertexPool>(*source.mPool);
    CopyModel(source, shareMask);
    ComputeLocalSphere();
    RefreshNoHook();
}

BFRef<BFGeometry> BFPolygonalModelBase::NewGeometry() const
{
    return BFRef<BFGeometry>::Take(new BFPolygonalGeometry);
}

void BFPolygonalModelBase::AdoptSubMesh(BFGeometry& geometry)
{
    assert(geometry.GetNodeType() == kModelGeometry);
    static_cast<BFPolygonalGeometry&>(geometry).SetVertexPool(mPool);
    BFModelNode::AdoptSubMesh(geometry);
}

void BFPolygonalModelBase::SetTriangle(std::uint32_t subMesh, std::uint32_t face,
                                       const BFIndexedFace& positions, const BFIndexedFace& vertices)
{
    const BFPolygonalGeometry& part = GetPart(subMesh);
    part.Get<kFaces>()[face] = vertices;
    for (std::size_t i = 0; i < vertices.size(); ++i) {
        // A vertex has just one position, so this also affects other faces that use it. Face
        // planes are not updated.
        part.Get<kPoolIndices>()[vertices[i]] = positions[i];
    }
}

BFTriangle BFPolygonalModelBase::GetTriangle(std::uint32_t subMesh, std::uint32_t face) const
{
    return GetPart(subMesh).GetTriangle(face);
}

bool BFPolygonalModelBase::HasSoundIndices() const
{
    for (std::uint32_t i = 0; i < GetSubMeshCount(); ++i) {
        if (!GetPart(i).HasSoundIndices()) {
            return false;
        }
    }
    return true;
}

BFBox BFPolygonalModelBase::GetLocalBox()
{
    BFBox box;
    box.SetFromPoints(mPool->positions);
    return box;
}

void BFPolygonalModelBase::ResetTransform()
{
    // Uses the world transform before the base class resets it, so that transform must be up to
    // date. A corner at (1, 1, 1) with scale 2 and position (10, 0, 0) moves to (12, 2, 2).
    for (BFVector3& position : mPool->positions) {
        position = GetWorld().TransformPoint(position);
    }
    mPool->revision.MarkChanged();
    BFModelNode::ResetTransform();
    for (std::uint32_t i = 0; i < GetSubMeshCount(); ++i) {
        GetPart(i).ComputeFacePlanes();
    }
}

void BFPolygonalModelBase::ComputeLocalSphere()
{
    BFModelNode::ComputeLocalSphere();
    if (GetSubMeshCount() == 1) {
        SetLocalSphere(GetPart(0).GetLocalSphere());
    } else {
        // With no part or several, the sphere encloses the whole pool, including positions that no
        // vertex uses.
        BFSphere sphere;
        sphere.SetFromPoints(mPool->positions.data(), mPool->positions.size());
        SetLocalSphere(sphere);
    }
}

bool BFPolygonalModelBase::ReadBinary(std::istream& in)
{
    if (!BFModelNode::ReadBinary(in)) {
        return false;
    }
    mPool->positions.resize(ReadCount(in, sizeof(BFVector3)));
    for (BFVector3& position : mPool->positions) {
        ReadBytes(in, position);
    }
    // Only now are both the parts and the positions loaded, so that the indices can be compared
    // with the pool's size.
    return in && HasSoundIndices();
}

bool BFPolygonalModelBase::WriteBinary(std::ostream& out)
{
    if (!BFModelNode::WriteBinary(out)) {
        return false;
    }
    WriteBytes(out, std::uint32_t(mPool->positions.size()));
    for (const BFVector3& position : mPool->positions) {
        WriteBytes(out, position);
    }
    return bool(out);
}
