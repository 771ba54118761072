/*
 * Cuts triangles to the volume of a projector and collects the pieces in gProjection, from where
 * they are copied to a mesh, a model or a vertex buffer. Each public call that projects goes
 * through Start, which empties gProjection and converts the projector to the space of the
 * triangles. ProjectTriangle then rejects, clips and appends one triangle at a time. As
 * gProjection is shared, a result must be written out before the next projection starts.
 */
#include "common/code/scene/geometry/BFProjectionClipper.h"

#include "common/code/render/material/BFPCPrimitive.h"
#include "common/code/scene/geometry/BFProjection.h"

namespace {

struct Corner {
    BFVector3 position;
    float intensity;
};

// A triangle while it is clipped. Each plane adds one corner at most.
class Polygon {
public:
    Polygon(const std::array<Corner, 3>& corners) { std::ranges::copy(corners, mCorners.begin()); }

    std::span<const Corner> GetCorners() const { return std::span(mCorners).first(mCount); }

    // Removes everything with a negative distance. Returns false if nothing is left.
    template <class Distance> bool Clip(Distance distance)
    {
        std::array<Corner, kMost> kept;
        std::size_t count = 0;
        // Begins with the edge from the last corner to the first. There must be corners left, so
        // callers stop at the first Clip that returns false.
        Corner last = mCorners[mCount - 1];
        float lastDistance = distance(last.position);
        for (const Corner& corner : GetCorners()) {
            const float d = distance(corner.position);
            // An edge that crosses the plane gets a new corner where the distance is 0. With
            // distances 3 and -1, t is 3 / 4, so the corner lies three quarters of the way along.
            // The signs differ here, so the divisor can't be 0.
            if ((d < 0) != (lastDistance < 0)) {
                const float t = lastDistance / (lastDistance - d);
                kept[count++] = {last.position + t * (corner.position - last.position),
                                 last.intensity + t * (corner.intensity - last.intensity)};
            }
            if (!(d < 0)) {
                kept[count++] = corner;
            }
            last = corner;
            lastDistance = d;
        }
        mCorners = kept;
        mCount = count;
        return count >= 3;
    }

private:
    // Three corners and one more for each plane, which is enough for nine planes.
    static constexpr std::size_t kMost = 12;

    std::array<Corner, kMost> mCorners{};
    std::size_t mCount = 3;
};

// A part without a material counts as opaque. One that tests alpha is never solid or marked, but
// it is a receiver for kBlended if it also blends.
bool IsReceiver(const BFPolygonalGeometry& part, BFProjectionClipper::Receivers receivers)
{
    const BFPCPrimitive* material = part.GetMaterial();
    const bool blends = material && material->Has(BFPCPrimitive::kBlends);
    if (part.IsUnlit() || !part.GetVertexPool()) {
        return false;
    }
    if (receivers == BFProjectionClipper::kBlended) {
        return blends;
    }
    return !blends && !(material && material->Has(BFPCPrimitive::kTestsAlpha)) &&
           (receivers == BFProjectionClipper::kSolid ||
            part.mOptions & BFModelGeometry::kReceivesProjections);
}

} // namespace

// Must run before the triangles of a projection, since clipping and fading work in the local space
// of `place`. mScale turns local distances back into those of the world.
void BFProjectionClipper::Start(const BFTransform& place)
{
    gProjection.vertices.clear();
    gProjection.faces.clear();
    mProjector.PrepareForModel(place);
    mPlanes = mProjector.BuildPlaneSet();
    mEye = place.ToLocalPoint(mProjector.GetWorld().position);
    mForward = place.ToLocalVector(mProjector.GetWorld().rotation.r0);
    mScale = place.scale;
}

void BFProjectionClipper::ProjectMeshes(const BFPolygonalModelBase& model, Receivers receivers)
{
    Start(model.GetWorld());
    for (std::uint32_t i = 0; i < model.GetSubMeshCount(); ++i) {
        BFPolygonalGeometry& part = model.GetPart(i);
        if (IsReceiver(part, receivers) && !mProjector.IsSphereCulled(part.GetWorldSphere())) {
            ProjectPart(part);
        }
    }
}

void BFProjectionClipper::ProjectTriangles(std::span<const BFTriangle> triangles, const BFTransform& place)
{
    Start(place);
    for (const BFTriangle& triangle : triangles) {
        ProjectTriangle(triangle, nullptr);
    }
}

void BFProjectionClipper::ProjectPart(const BFPolygonalGeometry& part)
{
    const std::span<const BFPlane> planes = part.Get<kFacePlanes>();
    const std::uint32_t count = part.GetFaceCount();
    for (std::uint32_t i = 0; i < count; ++i) {
        // Stored planes must match the faces in number and order. With reversed winding they would
        // point the wrong way, so ProjectTriangle computes its own after swapping the corners.
        if (planes.empty() || mReversesWinding) {
            ProjectTriangle(part.GetTriangle(i), nullptr);
        } else if (!FacesAway(planes[i])) { // saves looking up most triangles
            ProjectTriangle(part.GetTriangle(i), &planes[i]);
        }
    }
}

// Uses the forward axis for every triangle, even in perspective. With mFacing at -0.05, a triangle
// seen edge-on has a cosine of 0 and is dropped, while one that squarely faces the projector has
// -1 and stays.
bool BFProjectionClipper::FacesAway(const BFPlane& plane) const
{
    return mProjector.mTestsBackFaces && mProjector.mProjection != BFProjectorNode::kSpherical &&
           plane.normal.Dot(mForward) > mFacing;
}

// Falls from 1 at distance 0 to 0 at mFar. With a scale of 2 and mFar of 10, a local distance of
// 2.5 is 5 in the world and gives 1 - 5 / 10 = 0.5. An orthographic projector measures from a
// plane, so that points at equal depth fade equally.
float BFProjectionClipper::GetIntensity(const BFVector3& point) const
{
    if (!mProjector.mFades || mProjector.mProjection == BFProjectorNode::kSpherical) {
        return 1;
    }
    const float distance = mProjector.mProjection == BFProjectorNode::kOrthographic
                               ? mPlanes.planes[4].GetDistance(point)
                               : BFVector3::Distance(mEye, point);
    return 1 - std::min(distance * mScale, mProjector.mFar) / mProjector.mFar;
}

void BFProjectionClipper::ProjectTriangle(BFTriangle triangle, const BFPlane* plane)
{
    if (mReversesWinding) {
        std::swap(triangle.b, triangle.c);
    }
    BFPlane own;
    if (!plane) {
        // For (0, 0, 0), (1, 0, 0) and (0, 1, 0) this is +z. The plane's offset makes the distance
        // of corner a 0.
        const BFVector3 normal = (triangle.b - triangle.a).Cross(triangle.c - triangle.b).GetNormalized();
        own = {normal, -normal.Dot(triangle.a)};
        plane = &own;
    }
    const std::array corners = {triangle.a, triangle.b, triangle.c};
    const bool isBall = mProjector.mProjection == BFProjectorNode::kSpherical;
    // A triangle wholly behind one plane can't reach the volume. This is tested even without
    // mClips, when the remaining triangles are kept whole.
    const auto isOutside = [&](const BFPlane& side) {
        return std::ranges::all_of(corners, [&](const BFVector3& p) { return side.GetDistance(p) < 0; });
    };
    if (FacesAway(*plane) || (!isBall && std::ranges::any_of(mPlanes.planes, isOutside))) {
        return; // true for nearly all triangles
    }
    Polygon polygon({Corner{triangle.a, GetIntensity(triangle.a)},
                     Corner{triangle.b, GetIntensity(triangle.b)},
                     Corner{triangle.c, GetIntensity(triangle.c)}});
    if (isBall) {
        BFColor colour;
        if (!mProjector.ProjectOnPlane(*plane, colour)) {
            return;
        }
        // A spherical projection is cut by texture coordinates instead of planes. The four cuts
        // keep u and v from 0 to 1: a point with u = 1.25 has the distance 1 - 1.25 = -0.25 and
        // goes.
        const auto u = [this](const BFVector3& p) { return mProjector.ProjectPoint(p).x; };
        const auto v = [this](const BFVector3& p) { return mProjector.ProjectPoint(p).y; };
        if (mProjector.mClips &&
            !(polygon.Clip(u) && polygon.Clip([&](const BFVector3& p) { return 1 - u(p); }) &&
              polygon.Clip(v) && polygon.Clip([&](const BFVector3& p) { return 1 - v(p); }))) {
            return;
        }
    } else if (mProjector.mClips) {
        for (const BFPlane& side : mPlanes.planes) {
            if (!polygon.Clip([&](const BFVector3& p) { return side.GetDistance(p); })) {
                return;
            }
        }
    }
    const std::size_t first = gProjection.vertices.size(), count = polygon.GetCorners().size();
    // Drops the whole triangle, so that no face lacks a vertex. A polygon with 5 corners needs 5
    // vertices and 3 faces. The limit also keeps the indices below within 16 bits.
    if (first + count > kMostVertices || gProjection.faces.size() + count - 2 > kMostFaces) {
        return;
    }
    for (const Corner& corner : polygon.GetCorners()) {
        const BFVector3 texture = mProjector.ProjectPoint(corner.position);
        gProjection.vertices.push_back({corner.position, {texture.x, texture.y}, corner.intensity});
    }
    // Clipping keeps the polygon convex, so a fan around its first corner fills it. With first =
    // 10 and 5 corners, the faces are 10 11 12, 10 12 13 and 10 13 14.
    for (std::size_t i = first + 2; i < first + count; ++i) {
        gProjection.faces.push_back({std::uint16_t(first), std::uint16_t(i - 1), std::uint16_t(i)});
    }
}

bool BFProjectionClipper::ProjectModelToMesh(const BFPolygonalModelBase& model, Receivers receivers,
                                             bool inWorld, bool twoSided, BFProjectedMesh& mesh)
{
    ProjectMeshes(model, receivers);
    return WriteToMesh(twoSided, inWorld ? &model.GetWorld() : nullptr, mesh);
}

bool BFProjectionClipper::ProjectTrianglesToMesh(std::span<const BFTriangle> triangles,
                                                 const BFTransform& place, bool twoSided,
                                                 BFProjectedMesh& mesh)
{
    ProjectTriangles(triangles, place);
    return WriteToMesh(twoSided, nullptr, mesh);
}

// The result stays in gProjection for WriteToVertexBuffer, which must be called before anything
// else is projected. Corners shared within a fan are counted for each face.
std::uint32_t BFProjectionClipper::CountProjectedVertices(const BFPolygonalGeometry& part,
                                                          const BFTransform& place)
{
    Start(place);
    ProjectPart(part);
    return std::uint32_t(3 * gProjection.faces.size());
}

BFRef<BFPolygonalModelBase> BFProjectionClipper::ProjectModel(const BFPolygonalModelBase& model,
                                                              Receivers receivers, std::uint32_t omissions)
{
    ProjectMeshes(model, receivers);
    return MakeModel(omissions);
}

BFRef<BFPolygonalModelBase> BFProjectionClipper::ProjectTriangles(std::span<const BFTriangle> triangles,
                                                                  const BFTransform& place,
                                                                  std::uint32_t omissions)
{
    ProjectTriangles(triangles, place);
    return MakeModel(omissions);
}

BFRef<BFPolygonalModelBase> BFProjectionClipper::MakeModel(std::uint32_t omissions) const
{
    if (gProjection.faces.empty()) {
        return {};
    }
    const std::uint32_t vertices = std::uint32_t(gProjection.vertices.size());
    // The part and the vertex pool get the same size, so WriteToModel has room for everything. It
    // looks the part up in the model, so the part must be added first.
    const auto part = BFRef<BFPolygonalGeometry>::Take(
        new BFPolygonalGeometry(vertices, std::uint32_t(gProjection.faces.size()), omissions));
    part->SetTextureSetCount(1);
    auto target = BFRef<BFPolygonalModelBase>::Take(new BFPolygonalModelBase);
    target->SetVertexPoolSize(vertices);
    target->AddSubMesh(part);
    WriteToModel(*target);
    return target;
}

bool BFProjectionClipper::ProjectModel(const BFPolygonalModelBase& model, Receivers receivers,
                                       BFPolygonalModelBase& target)
{
    ProjectMeshes(model, receivers);
    // A miss leaves the target as it was. WriteToModel also relies on there being at least one
    // vertex.
    if (gProjection.faces.empty()) {
        return false;
    }
    WriteToModel(target);
    return true;
}
