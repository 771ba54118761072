/*
 * Builds simple shapes as a single part. Each builder calls StartShape to replace the old parts
 * and set the sizes, fills in positions, normals and faces, and ends with FinishShape, which
 * derives planes and bounds from them. The cone, cylinder and sphere get each triangle in both
 * windings, so they can be hit from either side even when back faces are culled. The capsule and
 * the box are closed surfaces with outward winding only.
 */
#include "common/code/scene/geometry/BFPolygonalModelBase.h"

#include <cmath>

namespace {

// Returns a point on a ring around an axis.
BFVector3 RoundAxis(int axis, float along, float side, float otherSide)
{
    return axis == 0   ? BFVector3(along, side, otherSide)
           : axis == 1 ? BFVector3(side, along, otherSide)
                       : BFVector3(side, otherSide, along);
}

BFIndexedFace Face(std::uint32_t a, std::uint32_t b, std::uint32_t c)
{
    // Indices are stored in 16 bits, so a shape can have at most 65536 vertices. For a sphere that
    // means up to 255 segments, which need 255 * 256 = 65280.
    return {std::uint16_t(a), std::uint16_t(b), std::uint16_t(c)};
}

// The sides of a box. Bits 0, 1 and 2 of a corner's index say whether its x, y and z are at the upper end.
struct Side {
    std::array<std::uint16_t, 4> corners;
    BFVector3 normal;
    std::array<BFVector2, 4> texture;
    std::array<std::array<std::uint8_t, 3>, 2> faces; // indices into `corners`
};
// The faces are wound so that their computed planes point out of the box. The third side has the
// corners 0, 4, 6 and 2, all with bit 0 clear, so it lies at the lower x end. The strip in
// BFPolygonalModel relies on the order of the sides and of their corners.
constexpr Side kSides[] = {
    {{0, 1, 2, 3}, {0, 0, 1}, {{{0, 1}, {1, 1}, {0, 0}, {1, 0}}}, {{{0, 2, 1}, {1, 2, 3}}}},
    {{4, 5, 6, 7}, {0, 0, -1}, {{{0, 1}, {1, 1}, {0, 0}, {1, 0}}}, {{{0, 1, 2}, {1, 3, 2}}}},
    {{0, 4, 6, 2}, {1, 0, 0}, {{{1, 1}, {1, 0}, {0, 0}, {0, 1}}}, {{{0, 1, 2}, {0, 2, 3}}}},
    {{0, 5, 4, 1}, {0, 1, 0}, {{{0, 1}, {1, 0}, {0, 0}, {1, 1}}}, {{{0, 1, 2}, {0, 3, 1}}}},
    {{1, 5, 7, 3}, {-1, 0, 0}, {{{0, 1}, {0, 0}, {1, 0}, {1, 1}}}, {{{0, 2, 1}, {0, 3, 2}}}},
    {{3, 7, 6, 2}, {0, -1, 0}, {{{0, 1}, {0, 0}, {1, 0}, {1, 1}}}, {{{0, 2, 1}, {0, 3, 2}}}},
};

} // namespace

// Initially, each vertex has the position with the same index.
BFPolygonalGeometry& BFPolygonalModelBase::StartShape(std::uint32_t positions, std::uint32_t vertices,
                                                      std::uint32_t faces)
{
    // Removing the old parts first ensures that the new one has index 0, which the builders and
    // FinishShape use.
    while (GetSubMeshCount() > 0) {
        RemoveSubMesh(*GetSubMesh(0));
    }
    SetVertexPoolSize(positions);
    AddSubMesh(NewGeometry());
    BFPolygonalGeometry& part = GetPart(0);
    part.SetVertexCount(vertices);
    part.SetFaceCount(faces);
    for (std::uint32_t i = 0; i < vertices; ++i) {
        part.Get<kPoolIndices>()[i] = std::uint16_t(i);
    }
    return part;
}

void BFPolygonalModelBase::FinishShape()
{
    // Needs final positions, pool indices and faces, because the planes are computed from all
    // three.
    GetPart(0).ComputeFacePlanes();
    ComputeLocalSphere();
    RefreshNoHook();
}

void BFPolygonalModelBase::BuildCone(std::uint32_t segments, int axis, float angle, float length)
{
    const BFPolygonalGeometry& part = StartShape(segments + 1, segments + 1, 2 * segments);
    // The angle spans the whole tip, so dividing by 360 both halves it and converts it to radians.
    // An angle of 90 gives tan(45 degrees) = 1, a radius equal to the length.
    const float radius = std::tan(angle * kBFPi / 360) * length;
    for (std::uint32_t i = 0; i < segments; ++i) {
        const auto [sin, cos] = SinCos(2 * kBFPi * float(i) / float(segments));
        GetPositions()[i] = RoundAxis(axis, length, radius * cos, radius * sin);
        part.Get<kNormals>()[i] = RoundAxis(axis, 0, cos, sin);
        // Wraps around to close the ring: with 4 segments, vertex 3 is followed by 0. The tip is
        // the extra vertex at index `segments`.
        const std::uint32_t next = (i + 1) % segments;
        part.Get<kFaces>()[2 * i] = Face(segments, i, next);
        part.Get<kFaces>()[2 * i + 1] = Face(i, segments, next);
    }
    GetPositions()[segments] = {};
    part.Get<kNormals>()[segments] = RoundAxis(axis, -1, 0, 0);
    FinishShape();
}

void BFPolygonalModelBase::BuildCylinder(std::uint32_t segments, int axis, float radius, float halfLength)
{
    const std::uint32_t count = 2 * segments;
    const BFPolygonalGeometry& part = StartShape(count, count, 2 * count);
    // Even vertices form the ring at -halfLength and odd ones the ring at halfLength. As i
    // advances by 2 and each step writes four faces, 2 * i is the first face of the step.
    for (std::uint32_t i = 0; i < count; i += 2) {
        const auto [sin, cos] = SinCos(2 * kBFPi * float(i) / float(count));
        GetPositions()[i] = RoundAxis(axis, -halfLength, radius * cos, radius * sin);
        GetPositions()[i + 1] = RoundAxis(axis, halfLength, radius * cos, radius * sin);
        part.Get<kNormals>()[i] = part.Get<kNormals>()[i + 1] =
            RoundAxis(axis, 0, radius * cos, radius * sin);
        const std::uint32_t low = (i + 2) % count, high = (i + 3) % count; // vertices of the next segment
        part.Get<kFaces>()[2 * i] = Face(i, i + 1, low);
        part.Get<kFaces>()[2 * i + 1] = Face(i + 1, i, low);
        part.Get<kFaces>()[2 * i + 2] = Face(i + 1, low, high);
        part.Get<kFaces>()[2 * i + 3] = Face(i + 1, high, low);
    }
    FinishShape();
}

void BFPolygonalModelBase::BuildCapsule(const BFVector3& start, const BFVector3& way, float radius)
{
    constexpr std::uint32_t kSegments = 6, kRings = 6, kCount = kSegments * kRings + 2;
    const BFPolygonalGeometry& part = StartShape(kCount, kCount, 2 * kSegments * kRings);
    const float length = way.Length();
    // Without a length, any direction will do. The two middle rings then coincide, and the faces
    // between them get zero planes that no ray hits.
    const BFVector3 axis = length > 0 ? way / length : BFVector3(0, 0, 1);
    BFQuaternion orientation;
    // Turns the z axis towards the capsule's axis, around their cross product. That product almost
    // vanishes when both are parallel, so it could not be normalized. No turn is needed then, even
    // for the opposite direction, as the shape is symmetric.
    if (std::abs(axis.z) < 0.99999f) {
        orientation.SetFromAxisAngle(BFVector3(-axis.y, axis.x, 0).GetNormalized(), SafeAcos(axis.z));
    }
    const auto place = [&](std::uint32_t vertex, const BFVector3& point, const BFVector3& normal) {
        // Points are given around the origin and moved to the middle of the way.
        GetPositions()[vertex] = orientation.Rotate(point) + start + way / 2;
        part.Get<kNormals>()[vertex] = normal; // relative to the upright capsule
    };
    place(0, {0, 0, length / 2 + radius}, {1, 0, 0});
    place(kCount - 1, {0, 0, -length / 2 - radius}, {-1, 0, 0});
    std::uint32_t vertex = 1, face = 0;
    for (const int latitude : {60, 30, 0, 0, -30, -60}) {
        // The first three rings, starting at vertices 1, 7 and 13, belong to the upper end, the
        // others to the lower. Latitude 0 occurs once for each end, and the straight wall lies
        // between those two rings.
        const float middle = vertex <= kCount / 2 - 1 ? length / 2 : -length / 2;
        const auto [up, out] = SinCos(float(latitude) * kBFPi / 180);
        for (std::uint32_t i = 0; i < kSegments; ++i, ++vertex) {
            const auto [sin, cos] = SinCos(2 * kBFPi * float(i) / kSegments);
            const BFVector3 direction(out * cos, out * sin, up);
            place(vertex, radius * direction + BFVector3(0, 0, middle), direction);
        }
    }
    // Rings start at vertex 1, so each ends at a multiple of 6: 6 is followed by 1, and 12 by 7.
    const auto next = [](std::uint32_t v) { return v % kSegments == 0 ? v + 1 - kSegments : v + 1; };
    const std::span<BFIndexedFace> faces = part.Get<kFaces>();
    for (std::uint32_t v = 1; v <= kSegments; ++v) {
        faces[face++] = Face(0, v, next(v));
    }
    for (std::uint32_t v = 1; v <= kSegments * (kRings - 1); ++v) {
        faces[face++] = Face(v, v + kSegments, next(v) + kSegments);
        faces[face++] = Face(v, next(v) + kSegments, next(v));
    }
    for (std::uint32_t v = kSegments * (kRings - 1) + 1; v < kCount - 1; ++v) {
        faces[face++] = Face(v, kCount - 1, next(v));
    }
    FinishShape();
}

void BFPolygonalModelBase::BuildSphere(std::uint32_t segments, float radius)
{
    const std::uint32_t count = segments * (segments + 1);
    const BFPolygonalGeometry& part = StartShape(count, count, 4 * segments * segments);
    for (std::uint32_t i = 0; i < count; ++i) {
        // Rings are evenly spaced in height along y: 4 segments and radius 1 give -1, -0.5, 0, 0.5
        // and 1. The first and last shrink to a point, so some triangles there are degenerate.
        const float height = 2 * radius * float(i / segments) / float(segments) - radius;
        // Rounding could make the difference slightly negative near the poles, and its root would
        // be NaN.
        const float ring = std::sqrt(std::max(radius * radius - height * height, 0.0f));
        const auto [sin, cos] = SinCos(2 * kBFPi * float(i % segments) / float(segments));
        GetPositions()[i] = {ring * cos, height, ring * sin};
        part.Get<kNormals>()[i] = GetPositions()[i].GetNormalized();
    }
    // Stops before the top ring, which has no ring above it.
    for (std::uint32_t a = 0; a < count - segments; ++a) {
        const std::uint32_t c = a / segments * segments + (a + 1) % segments; // next vertex on the ring
        const std::uint32_t b = a + segments, d = c + segments;               // vertices above a and c
        part.Get<kFaces>()[4 * a] = Face(a, c, b);
        part.Get<kFaces>()[4 * a + 1] = Face(d, b, c);
        part.Get<kFaces>()[4 * a + 2] = Face(c, a, b);
        part.Get<kFaces>()[4 * a + 3] = Face(b, d, c);
    }
    FinishShape();
}

void BFPolygonalModelBase::BuildBox(const BFVector3& halfSize)
{
    BFPolygonalGeometry& part = StartShape(8, 24, 12);
    part.SetTextureSetCount(1);
    for (std::uint32_t i = 0; i < 8; ++i) {
        // Corner 5 is binary 101, so it has the upper x, the lower y and the upper z.
        GetPositions()[i] = {i & 1 ? halfSize.x : -halfSize.x, i & 2 ? halfSize.y : -halfSize.y,
                             i & 4 ? halfSize.z : -halfSize.z};
    }
    std::uint32_t first = 0, face = 0;
    for (const Side& side : kSides) {
        for (std::uint32_t i = 0; i < 4; ++i) {
            // Sides do not share vertices, as each needs its own normals and texture coordinates.
            // This also replaces the initial indices, of which 8 to 23 would lie beyond the pool's
            // 8 positions.
            part.Get<kPoolIndices>()[first + i] = side.corners[i];
            part.Get<kNormals>()[first + i] = side.normal;
            part.SetVertexUV(first + i, side.texture[i]);
        }
        for (const auto& [a, b, c] : side.faces) {
            part.Get<kFaces>()[face++] = Face(first + a, first + b, first + c);
        }
        first += 4;
    }
    FinishShape();
}
