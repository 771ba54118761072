/*
 * Keeps the pieces of geometry of a visible node and passes colours, flags, transforms, picking
 * and streaming on to them. Pieces enter through SetSubMesh, InsertSubMesh or CopyGeometryNode,
 * which hand them to AdoptSubMesh for an owner and device data. Bounds start from the vertex
 * positions: ComputeLocalSphere fits a sphere in model space and SphereToWorld moves it to the
 * world for culling. Draw then chooses for each piece between the sorted, batched and direct
 * paths.
 */
#include "common/code/scene/nodes/BFGeometryNode.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFIntersect.h"
#include "common/code/render/material/BFPCPrimitive.h"
#include "common/code/scene/nodes/BFRayPick.h"
#include "common/code/scene/view/BFCamera.h"
#include "common/code/scene/view/BFRenderer.h"

namespace {

constexpr std::uint32_t kSmallestGeometry = 60; // in bytes: a scene node and two counts

} // namespace

int BFGeometryNode::FindPartIndex(std::string_view name) const
{
    const auto point =
        std::ranges::find_if(mHelperPoints, [=](const BFHelperPoint& p) { return p.name == name; });
    return point == mHelperPoints.end() ? -1 : int(point - mHelperPoints.begin());
}

int BFGeometryNode::FindPartContaining(std::string_view text) const
{
    const auto point =
        std::ranges::find_if(mHelperPoints, [=](const BFHelperPoint& p) { return p.name.Contains(text); });
    return point == mHelperPoints.end() ? -1 : int(point - mHelperPoints.begin());
}

BFGeometry* BFGeometryNode::FindSubMeshBySerial(std::uint16_t serial) const
{
    const auto mesh =
        std::ranges::find(mSubMeshes, serial, [](const auto& geometry) { return geometry->GetSerial(); });
    return mesh == mSubMeshes.end() ? nullptr : mesh->Get();
}

void BFGeometryNode::AdoptSubMesh(BFGeometry& geometry)
{
    geometry.SetOwner(this);
    geometry.CreateDeviceData();
}

void BFGeometryNode::SetSubMesh(std::uint32_t index, const BFRef<BFGeometry>& geometry)
{
    // There is no range check: the index must be below GetSubMeshCount(), and the geometry must
    // not be null.
    mSubMeshes[index] = geometry;
    AdoptSubMesh(*geometry);
}

void BFGeometryNode::InsertSubMesh(std::uint32_t index, const BFRef<BFGeometry>& geometry)
{
    // The index may equal the count, which appends; AddSubMesh relies on that.
    mSubMeshes.insert(mSubMeshes.begin() + index, geometry);
    AdoptSubMesh(*geometry);
}

void BFGeometryNode::RemoveSubMesh(const BFGeometry& geometry)
{
    // Compares addresses, not contents. Geometry that is not in this node leaves the list as it
    // is.
    const auto mesh = std::ranges::find(mSubMeshes, &geometry, &BFRef<BFGeometry>::Get);
    if (mesh != mSubMeshes.end()) {
        mSubMeshes.erase(mesh);
    }
}

void BFGeometryNode::CopyGeometryNode(const BFGeometryNode& source, std::uint32_t shareMask)
{
    CopyTransform(source);
    mName = source.mName;
    mHelperPoints = source.mHelperPoints;
    for (BFHelperPoint& point : mHelperPoints) {
        // The copied points still name the source as their owner, so they are redirected to this
        // node.
        point.owner = this;
    }
    mSubMeshes.clear();
    for (const BFRef<BFGeometry>& geometry : source.mSubMeshes) {
        // Every piece gets a geometry object of its own even with kShareAll; the mask only decides
        // which channels inside it are shared.
        mSubMeshes.push_back(geometry->Copy(shareMask));
        AdoptSubMesh(*mSubMeshes.back());
    }
    // Node data has a single owner, so it is cloned for this node and not shared, whatever the
    // mask says.
    mNodeData = source.mNodeData ? source.mNodeData->Clone(*this) : nullptr;
}

void BFGeometryNode::SetSubMeshColour(std::uint32_t index, const BFColor& colour)
{
    mSubMeshes[index]->SetColor(colour);
    mSubMeshes[index]->UpdateVertexColours();
}

void BFGeometryNode::SetSubMeshAlpha(std::uint32_t index, float alpha)
{
    // The alpha goes into the vertex colours as well as the piece's own colour, while the red,
    // green and blue of each vertex stay as they are.
    for (BFColor& colour : mSubMeshes[index]->Get<kColours>()) {
        colour.alpha = alpha;
    }
    mSubMeshes[index]->SetAlpha(alpha);
}

void BFGeometryNode::ApplyToAllSubMeshes(const BFColor& colour)
{
    for (std::uint32_t i = 0; i < GetSubMeshCount(); ++i) {
        SetSubMeshColour(i, colour);
    }
}

void BFGeometryNode::ApplyColour(const BFColor& colour, bool force)
{
    for (std::uint32_t i = 0; i < GetSubMeshCount(); ++i) {
        const BFPCPrimitive* material = mSubMeshes[i]->GetMaterial();
        // Without force, a material with its own colour puts that colour back, one with only a
        // texture takes the given colour, and a piece with neither is left alone.
        if (force) {
            SetSubMeshColour(i, colour);
        } else if (material && (material->Has(BFPCPrimitive::kHasColour) || material->GetPrimaryTexture())) {
            SetSubMeshColour(i, material->Has(BFPCPrimitive::kHasColour) ? material->GetOwnColour() : colour);
        }
    }
}

void BFGeometryNode::NormalizeColours()
{
    for (const BFRef<BFGeometry>& geometry : mSubMeshes) {
        std::ranges::for_each(geometry->Get<kColours>(), &BFColor::Normalize);
    }
}

void BFGeometryNode::MarkColoursChanged()
{
    for (const BFRef<BFGeometry>& geometry : mSubMeshes) {
        geometry->MarkChanged(kPackedColours);
    }
}

void BFGeometryNode::SetSubMeshFlag24(bool on)
{
    for (const BFRef<BFGeometry>& geometry : mSubMeshes) {
        geometry->mIsDynamic = on;
    }
}

void BFGeometryNode::SetSubMeshFlag25(bool on)
{
    for (const BFRef<BFGeometry>& geometry : mSubMeshes) {
        geometry->mIsLitByLights = on;
    }
}

void BFGeometryNode::RemoveSubMeshPassEntries(const BFLightNode& light)
{
    for (const BFRef<BFGeometry>& geometry : mSubMeshes) {
        geometry->RemovePassEntry(light);
    }
}

void BFGeometryNode::SetVersion(std::int32_t version)
{
    BFXformObject::SetVersion(version);
    for (const BFRef<BFGeometry>& geometry : mSubMeshes) {
        geometry->SetVersion(version);
    }
}

std::uint32_t BFGeometryNode::SetSortedDraw(bool on, bool propagate)
{
    // The loop condition includes propagate, so without it the loop never starts and only the node
    // itself changes. The two setters below work the same way.
    for (std::size_t i = 0; propagate && i < mSubMeshes.size(); ++i) {
        mSubMeshes[i]->SetSortedDraw(on, true);
    }
    return BFXformObject::SetSortedDraw(on, propagate);
}

std::uint32_t BFGeometryNode::SetBatchedDraw(bool on, bool propagate)
{
    for (std::size_t i = 0; propagate && i < mSubMeshes.size(); ++i) {
        mSubMeshes[i]->SetBatchedDraw(on, true);
    }
    return BFXformObject::SetBatchedDraw(on, propagate);
}

std::uint32_t BFGeometryNode::SetDrawGroup(std::uint32_t group, bool propagate)
{
    for (std::size_t i = 0; propagate && i < mSubMeshes.size(); ++i) {
        mSubMeshes[i]->SetDrawGroup(group, true);
    }
    return BFXformObject::SetDrawGroup(group, propagate);
}

void BFGeometryNode::RefreshMaterial()
{
    for (const BFRef<BFGeometry>& geometry : mSubMeshes) {
        geometry->RefreshMaterial();
    }
}

void BFGeometryNode::UpdateVertexColours()
{
    for (const BFRef<BFGeometry>& geometry : mSubMeshes) {
        geometry->UpdateVertexColours();
    }
}

BFBox BFGeometryNode::GetLocalBox()
{
    BFBox box = BFXformObject::GetLocalBox();
    for (const BFRef<BFGeometry>& geometry : mSubMeshes) {
        std::ranges::for_each(geometry->Get<kPositions>(), [&](const BFVector3& p) { box.AddPoint(p); });
    }
    return box;
}

void BFGeometryNode::ResetTransform()
{
    BFXformObject::ResetTransform();
    ComputeLocalSphere();
}

void BFGeometryNode::ComputeWorldTransform()
{
    BFXformObject::ComputeWorldTransform();
    // The pieces are told after the node's world transform has been updated, so they can read the
    // new one.
    for (const BFRef<BFGeometry>& geometry : mSubMeshes) {
        geometry->OnOwnerMoved();
    }
}

void BFGeometryNode::ComputeLocalSphere()
{
    std::vector<BFVector3> positions;
    for (const BFRef<BFGeometry>& geometry : mSubMeshes) {
        // Each piece refreshes its own sphere, but the node's sphere is fitted to all positions
        // together. Merging the spheres of the pieces could give a larger one.
        geometry->ComputeLocalSphere();
        const std::span<BFVector3> own = geometry->Get<kPositions>();
        positions.insert(positions.end(), own.begin(), own.end());
    }
    BFSphere sphere;
    sphere.SetFromPoints(positions.data(), positions.size());
    SetLocalSphere(sphere);
    // The world sphere is derived from the local one and must be computed again.
    MarkWorldSphereStale();
}

BFSphere BFGeometryNode::SphereToWorld(const BFSphere& sphere) const
{
    if (HasPlainBounds()) {
        return GetWorld().TransformSphere(sphere);
    }
    const BFMatrix& matrix = GetWorldMatrix();
    // The length of the first row serves as the scale for the whole sphere, so this expects the
    // same scale on all axes. For example, a row of (0, 3, 4) has length 5 and turns a radius of 2
    // into about 10.
    return {matrix.TransformPoint(sphere.center), FastSqrt(matrix.r0.XYZ().LengthSquared()) * sphere.radius};
}

void BFGeometryNode::Draw(BFCamera& camera, int category)
{
    if (IsHidden()) {
        return;
    }
    // Comes before the culling test, so nodes outside the view are counted too, but hidden ones
    // are not.
    CountStatistics(category);
    const bool sorted = camera.mSortedDraw && IsSortedDraw();
    BFCamera::PlaneMask planes = 0;
    // The sphere is tested only if both the camera and the node have culling on. Otherwise the
    // mask stays 0 and the node is drawn.
    if (!camera.mCulling || !IsCulled() || !camera.CullSphereMasked(GetWorldSphere(), planes)) {
        // Sorted pieces go to the camera together with this node, so the renderer's matrix is set
        // only for the other paths.
        if (!sorted) {
            BFRenderer::Get()->SetWorldMatrix(GetWorldMatrix());
        }
        for (const BFRef<BFGeometry>& geometry : mSubMeshes) {
            if (IsDrawn(*geometry)) {
                DrawSubMesh(*geometry, camera, sorted, category);
            }
        }
    }
    // Runs for culled nodes as well, so that the plane state changed by the test does not carry
    // over to the next node.
    camera.RestorePlanes(planes);
}

// Draws at once whatever has device data, without asking about hiding, culling, IsDrawn, sorting
// or batching.
void BFGeometryNode::DrawImmediate(BFCamera& camera, int category)
{
    BFRenderer::Get()->SetWorldMatrix(GetWorldMatrix());
    for (const BFRef<BFGeometry>& geometry : mSubMeshes) {
        if (BFDeviceData* data = geometry->GetDeviceData()) {
            data->Draw(camera, category);
        }
    }
}

void BFGeometryNode::DrawSubMesh(BFGeometry& geometry, BFCamera& camera, bool sorted, int category)
{
    // Sorting wins over batching. A piece that is marked for batching is still drawn directly
    // while the camera is not batching, and one without device data is then skipped.
    if (sorted) {
        camera.DrawThroughListener(geometry, *this, category);
    } else if (geometry.IsBatchedDraw() && camera.mBatching) {
        camera.CollectNode(geometry, *this, geometry.GetKind() == BFGeometry::kSkinned, category);
    } else if (BFDeviceData* data = geometry.GetDeviceData()) {
        data->Draw(camera, category);
    }
}

bool BFGeometryNode::IntersectRay(const BFRay& ray, BFRayPick& pick)
{
    if (!RayHitsBounds(ray)) {
        return false;
    }
    if (!pick.trianglesOnly) {
        pick.AddHit({.node = this, .serial = GetSerial()});
        // The hit on the bounds is enough for such a pick, so the triangles are not tested.
        if (pick.boundsEndSearch) {
            return pick.IsDone();
        }
    }
    const BFTransform& world = GetWorld();
    // Moving the ray into model space once avoids transforming the triangles of every piece.
    const BFRay local = {world.ToLocalPoint(ray.origin), world.ToLocalVector(ray.direction)};
    for (const BFRef<BFGeometry>& geometry : mSubMeshes) {
        if (pick.IsDone()) {
            break;
        }
        geometry->IntersectRayLocal(local, pick, world);
    }
    // Tells the caller whether the search can stop, not whether this node was hit.
    return pick.IsDone();
}

bool BFGeometryNode::ReadBinary(std::istream& in)
{
    if (!BFXformObject::ReadBinary(in)) {
        return false;
    }
    mSubMeshes.clear();
    const std::uint32_t count = ReadCount(in, kSmallestGeometry);
    for (std::uint32_t i = 0; i < count; ++i) {
        const BFRef<BFGeometry> geometry = NewGeometry();
        if (!geometry->ReadBinary(in)) {
            return false;
        }
        // Added only after it has been read, because adding creates the device data. If a later
        // piece fails, the earlier ones stay in the node.
        AddSubMesh(geometry);
    }
    return bool(in);
}

bool BFGeometryNode::WriteBinary(std::ostream& out)
{
    if (!BFXformObject::WriteBinary(out)) {
        return false;
    }
    // The count comes before the pieces, in the order in which ReadBinary expects them. Writing
    // stops at the first piece that fails.
    WriteBytes(out, GetSubMeshCount());
    return std::ranges::all_of(mSubMeshes, [&](const auto& geometry) { return geometry->WriteBinary(out); });
}
