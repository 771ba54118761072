/*
 * Implements triangle geometry whose vertices take their positions from a pool that several
 * geometries can share. A face names three vertices and each vertex names a position in the pool,
 * so positions can only be looked up once a pool is set. Ray picking works on stored face planes,
 * so ComputeFacePlanes must run again after positions or faces change. Lookups do not check their
 * indices; HasSoundIndices does that beforehand. The pool is not streamed here, as the model reads
 * and writes it.
 */
#include "common/code/scene/geometry/BFPolygonalGeometry.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/scene/nodes/BFRayPick.h"

#include <cmath>

namespace {

// Returns the barycentric coordinates of a point. A negative one means that it is outside.
BFVector3 Weigh(const BFTriangle& triangle, const BFVector3& point)
{
    // Solves a + u * e1 + v * e2 = point, where w is the negated offset from a. With a = (0, 0,
    // 0), b = (2, 0, 0), c = (0, 2, 0) and the point (0.5, 1, 0), p is -1, q is -2 and scale is
    // 1/16. This gives u = 0.25 and v = 0.5, so the result is (0.25, 0.25, 0.5).
    const BFVector3 e1 = triangle.b - triangle.a, e2 = triangle.c - triangle.a, w = triangle.a - point;
    const float a = e1.Dot(e1), b = e1.Dot(e2), c = e2.Dot(e2), p = w.Dot(e1), q = w.Dot(e2);
    const float scale = 1 / (a * c - b * b);
    const float u = (b * q - c * p) * scale, v = (b * p - a * q) * scale;
    return {1 - u - v, u, v};
}

template <class T> T Blend(std::span<T> values, const BFIndexedFace& face, const BFVector3& weights)
{
    return weights.x * values[face[0]] + weights.y * values[face[1]] + weights.z * values[face[2]];
}

} // namespace

BFPolygonalGeometry::BFPolygonalGeometry(Kind kind, std::uint32_t omissions)
    : BFModelGeometry(kind, omissions)
{
    AddChannel(kPoolIndices);
    if (!(omissions & kNoFaces)) {
        AddChannel(kFaces);
    }
}

BFPolygonalGeometry::BFPolygonalGeometry(std::uint32_t vertexCount, std::uint32_t faceCount,
                                         std::uint32_t omissions)
    : BFPolygonalGeometry(omissions)
{
    SetVertexCount(vertexCount);
    SetFaceCount(faceCount);
}

// The copy refers to the source's pool, whatever shareMask says, until SetVertexPool gives it
// another.
BFPolygonalGeometry::BFPolygonalGeometry(const BFPolygonalGeometry& source, std::uint32_t shareMask)
    : BFModelGeometry(source, shareMask), mBytes(source.mBytes), mPool(source.mPool)
{
}

BFRef<BFGeometry> BFPolygonalGeometry::Copy(std::uint32_t shareMask) const
{
    return BFRef<BFGeometry>::Take(new BFPolygonalGeometry(*this, shareMask));
}

bool BFPolygonalGeometry::HasSoundIndices() const
{
    // Without a pool no index is sound, yet geometry without vertices can still pass, since all_of
    // accepts an empty range.
    const auto isPosition = [this](std::uint16_t index) { return mPool && index < mPool->positions.size(); };
    return BFGeometry::HasSoundIndices() && Get<kPoolIndices>().size() == GetVertexCount() &&
           std::ranges::all_of(Get<kPoolIndices>(), isPosition);
}

BFTriangle BFPolygonalGeometry::GetTriangle(std::uint32_t face) const
{
    // Face 4 of a box has the corners 8, 9 and 10, whose pool indices are 0, 4 and 6.
    const BFIndexedFace& corners = Get<kFaces>()[face];
    const auto positions = Get<kPoolIndices>(); // looked up only once, for speed
    return {mPool->positions[positions[corners[0]]], mPool->positions[positions[corners[1]]],
            mPool->positions[positions[corners[2]]]};
}

void BFPolygonalGeometry::CollectPositions(std::vector<BFVector3>& positions) const
{
    // Appends one position per vertex, so shared ones recur: a box adds 24, not 8.
    for (std::uint32_t i = 0; mPool && i < GetVertexCount(); ++i) {
        positions.push_back(GetPosition(i));
    }
}

void BFPolygonalGeometry::ComputeFacePlanes()
{
    const std::span<BFPlane> planes = Get<kFacePlanes>();
    for (std::uint32_t i = 0; i < planes.size(); ++i) {
        const BFTriangle triangle = GetTriangle(i);
        // Equals the cross product of both edges from a. It points to the side from which a, b and
        // c run counterclockwise.
        const BFVector3 normal = (triangle.b - triangle.a).Cross(triangle.c - triangle.b);
        const float length = std::sqrt(normal.LengthSquared());
        // A zero normal makes approach exactly 0 in IntersectRayLocal, which skips the face before
        // it divides.
        const BFVector3 unit = length > 0 ? normal / length : BFVector3(); // degenerate: no ray hits it
        planes[i] = {unit, -unit.Dot(triangle.a)};
    }
}

void BFPolygonalGeometry::IntersectRayLocal(const BFRay& ray, BFRayPick& pick, const BFTransform& world)
{
    if (!RayHitsBounds(ray)) {
        return;
    }
    if (!pick.trianglesOnly) {
        pick.AddHit({.node = this, .serial = GetSerial()});
        if (pick.boundsEndSearch) {
            return;
        }
    }
    const std::span<BFPlane> planes = Get<kFacePlanes>();
    // Faces are tested in index order, so a pick that stops early has the first face that matched,
    // not necessarily the nearest.
    for (std::uint32_t i = 0; i < planes.size() && !pick.IsDone(); ++i) {
        const float approach = planes[i].normal.Dot(ray.direction);
        if (approach == 0 || (pick.cullBackFaces && approach > 0)) {
            continue;
        }
        const float t = -planes[i].GetDistance(ray.origin) / approach;
        if (t < 0) {
            continue;
        }
        const BFVector3 point = ray.At(t);
        const BFVector3 weights = Weigh(GetTriangle(i), point);
        // Written as a negation so that NaN weights are rejected too. Zero counts as inside, so a
        // ray through a shared edge can hit both triangles.
        if (!(weights.x >= 0 && weights.y >= 0 && weights.z >= 0)) {
            continue;
        }
        const BFIndexedFace& face = Get<kFaces>()[i];
        // The ray is in local space: at scale 2, a t of 4 becomes a world distance of 8.
        BFRayPickHit hit = {.node = this,
                            .serial = GetSerial(),
                            .face = std::uint16_t(i),
                            .point = world.TransformPoint(point),
                            .distance = t * world.scale};
        if (pick.wantsTexture && GetTextureSetCount() > 0) {
            hit.texture = Blend(std::span(Get<kTextureSets>()[0]), face, weights);
        }
        if (pick.wantsNormal && HasChannel(kNormals)) {
            hit.normal = Blend(Get<kNormals>(), face, weights);
        }
        if (pick.wantsColour && HasChannel(kColours)) {
            hit.colour = Blend(Get<kColours>(), face, weights);
        }
        pick.AddHit(hit);
    }
}

bool BFPolygonalGeometry::ReadBinary(std::istream& in)
{
    if (!BFModelGeometry::ReadBinary(in)) {
        return false;
    }
    // Pool indices cannot be checked yet, because the model reads its positions after its parts.
    mBytes.resize(ReadCount(in, 1));
    in.read(reinterpret_cast<char*>(mBytes.data()), std::streamsize(mBytes.size()));
    return bool(in);
}

bool BFPolygonalGeometry::WriteBinary(std::ostream& out)
{
    if (!BFModelGeometry::WriteBinary(out)) {
        return false;
    }
    WriteBytes(out, std::uint32_t(mBytes.size()));
    out.write(reinterpret_cast<const char*>(mBytes.data()), std::streamsize(mBytes.size()));
    return bool(out);
}

BFPolygonalGeometryEx::BFPolygonalGeometryEx(Kind kind, std::uint32_t omissions)
    : BFPolygonalGeometry(kind, omissions)
{
    AddChannel(kStripLengths);
    AddChannel(kStripIndices);
}

BFRef<BFGeometry> BFPolygonalGeometryEx::Copy(std::uint32_t shareMask) const
{
    // Without this override, a copy would become a plain BFPolygonalGeometry.
    return BFRef<BFGeometry>::Take(new BFPolygonalGeometryEx(*this, shareMask));
}
