#include "common/code/core/BFIntersect.h"

#include "common/code/core/BFIntersect2D.h"

#include <limits>

namespace {

// a t^2 + b t + c = 0, the larger root first.
std::optional<std::pair<float, float>> SolveQuadratic(float a, float b, float c)
{
    const float discriminant = b * b - 4 * a * c;
    if (discriminant < 0 || a == 0) { // a is 0 for a ray without a direction
        return std::nullopt;
    }
    const float root = FastSqrt(discriminant);
    return std::pair((root - b) / (2 * a), (-b - root) / (2 * a));
}

} // namespace

std::optional<float> RayPlaneIntersect(const BFRay& ray, const BFPlane& plane)
{
    const float approach = plane.normal.Dot(ray.direction);
    if (std::abs(approach) <= std::numeric_limits<float>::epsilon()) {
        return std::nullopt;
    }
    return -plane.GetDistance(ray.origin) / approach;
}

std::optional<std::pair<float, float>> RaySphereIntersect(const BFRay& ray, const BFSphere& sphere)
{
    const BFVector3 v = ray.origin - sphere.center;
    const auto roots = SolveQuadratic(ray.direction.LengthSquared(), 2 * ray.direction.Dot(v),
                                      v.LengthSquared() - sphere.radius * sphere.radius);
    if (!roots || roots->first < 0) {
        return std::nullopt;
    }
    const auto [far, near] = *roots;
    return near < 0 ? std::pair(far, near) : std::pair(near, far);
}

std::optional<float> RayCylinderIntersect(const BFRay& ray, const BFVector2& axis, float radius)
{
    const BFVector2 direction = ray.direction.XY();
    const BFVector2 v = ray.origin.XY() - axis;
    const auto roots =
        SolveQuadratic(direction.LengthSquared(), 2 * direction.Dot(v), v.LengthSquared() - radius * radius);
    return roots ? std::optional(roots->second) : std::nullopt;
}

BFVector3 ClosestPointOnSegment(const LineSegment& segment, const BFVector3& p)
{
    const BFVector3 v = segment.end - segment.start;
    const float along = v.Dot(p - segment.start);
    const float length2 = v.LengthSquared();
    if (along <= 0) {
        return segment.start;
    }
    return length2 <= along ? segment.end : segment.start + v * (along / length2);
}

float PointSegmentDistanceSquared(const LineSegment& segment, const BFVector3& p)
{
    return BFVector3::DistanceSquared(p, ClosestPointOnSegment(segment, p));
}

float PointSegmentDistance(const LineSegment& segment, const BFVector3& p)
{
    return FastSqrt(PointSegmentDistanceSquared(segment, p));
}

// Dan Sunday's method: finds the closest points of the lines, s = sN / sD and t = tN / tD, and clamps them to
// the segments.
float SegmentDistance(const LineSegment& s1, const LineSegment& s2)
{
    const BFVector3 u = s1.end - s1.start;
    const BFVector3 v = s2.end - s2.start;
    const BFVector3 w = s1.start - s2.start;
    const float a = u.LengthSquared();
    const float b = u.Dot(v);
    const float c = v.LengthSquared();
    const float d = u.Dot(w);
    const float e = v.Dot(w);
    const float determinant = a * c - b * b;

    float sN = 0, sD = 1, tN = e, tD = c; // nearly parallel: from the start of the first segment
    if (determinant >= kBFTolerance) {
        sN = b * e - c * d;
        sD = determinant;
        if (sN < 0) {
            sN = 0;
        } else if (sN > sD) {
            sN = sD;
            tN = e + b;
        } else {
            tN = a * e - b * d;
            tD = determinant;
        }
    }
    if (tN <= 0) { // also when the second segment is a point
        tN = 0;
        sN = std::clamp(-d, 0.0f, a);
        sD = a;
    } else if (tN > tD) {
        tN = tD;
        sN = std::clamp(b - d, 0.0f, a);
        sD = a;
    }
    const float s = sN == 0 ? 0 : sN / sD;
    const float t = tN == 0 ? 0 : tN / tD;
    return (w + s * u - t * v).Length();
}

float NearestOnLine(const BFRay& line, const BFVector3& p)
{
    const float length2 = line.direction.LengthSquared();
    return length2 <= kBFTolerance ? 0 : line.direction.Dot(p - line.origin) / length2;
}

BFVector3 NearestPointOnLine(const BFRay& line, const BFVector3& p)
{
    return line.At(NearestOnLine(line, p));
}

float PointLineDistanceSquared(const BFRay& line, const BFVector3& p)
{
    return (p - line.origin).Cross(line.direction).LengthSquared();
}

std::optional<std::pair<float, float>> ClosestApproach(const LineSegment& a, const LineSegment& b)
{
    const BFVector3 u = (a.end - a.start).GetNormalized();
    const BFVector3 v = (b.end - b.start).GetNormalized();
    const BFVector3 n = v.Cross(u);
    const float n2 = n.LengthSquared();
    if (n2 < 0.001f) {
        return std::nullopt;
    }
    const BFVector3 w = a.start - b.start;
    return std::pair(w.Dot(v.Cross(n)) / n2 / BFVector3::Distance(a.start, a.end),
                     w.Dot(u.Cross(n)) / n2 / BFVector3::Distance(b.start, b.end));
}

bool PointInTriangle(const BFVector3& p, const BFTriangle& triangle, const BFVector3& normal)
{
    // Drop the axis that the triangle faces most.
    const auto flatten = [&normal](const BFVector3& v) -> BFVector2 {
        if (std::abs(normal.x) >= 0.5f) {
            return {v.y, v.z};
        }
        return {v.x, std::abs(normal.y) >= 0.5f ? v.z : v.y};
    };
    return PointInTriangle2D(flatten(p), flatten(triangle.a), flatten(triangle.b), flatten(triangle.c));
}

BFVector3 BarycentricWeights(const BFTriangle& triangle, const BFVector3& p)
{
    const auto area = [](const BFVector3& x, const BFVector3& y, const BFVector3& z) {
        return (x - y).Cross(z - y).Length();
    };
    const auto& [a, b, c] = triangle;
    return BFVector3{area(p, b, c), area(p, c, a), area(p, a, b)} / area(a, b, c);
}

std::optional<BFTriangleContact> SphereTouchesTriangle(const BFTriangle& triangle, const BFPlane& plane,
                                                       const BFSphere& sphere)
{
    const auto& [a, b, c] = triangle;
    BFTriangleContact contact = {plane.ProjectPoint(sphere.center), 0, false};
    if (!PointInTriangle(contact.point, triangle, plane.normal)) {
        const auto distance = [&sphere](const BFVector3& p) {
            return BFVector3::DistanceSquared(p, sphere.center);
        };
        contact.point = std::ranges::min({ClosestPointOnSegment({a, b}, sphere.center),
                                          ClosestPointOnSegment({b, c}, sphere.center),
                                          ClosestPointOnSegment({c, a}, sphere.center)},
                                         {}, distance);
        contact.onEdge = true;
    }
    contact.distance = BFVector3::Distance(sphere.center, contact.point);
    return contact.distance <= sphere.radius ? std::optional(contact) : std::nullopt;
}

// David Eberly's test. With D from the apex to a point and k = cos^2 of the half angle, a point in front of
// the apex is inside if (axis * D)^2 - k D^2 >= 0. Tests the corners first, then the best point of each edge.
bool ConeTouchesTriangle(const BFTriangle& triangle, const BFCone& cone)
{
    const auto& [p0, p1, p2] = triangle;
    BFPlane plane;
    const bool hasArea = plane.SetFromPoints(p0, p1, p2);
    if (hasArea && std::abs(plane.GetDistance(cone.apex)) > cone.range) {
        return false;
    }
    const float k = std::cos(cone.halfAngle) * std::cos(cone.halfAngle);

    struct Corner {
        BFVector3 d;
        float along, c0; // c0 >= 0: inside the cone or its mirror image behind the apex
    };
    const auto measure = [&cone, k](const BFVector3& p) -> Corner {
        const BFVector3 d = p - cone.apex;
        const float along = cone.axis.Dot(d);
        return {d, along, along * along - k * d.LengthSquared()};
    };
    const std::array<Corner, 3> corners = {measure(p0), measure(p1), measure(p2)};
    for (const Corner& corner : corners) {
        if (corner.along >= 0 && corner.c0 >= 0) {
            return true;
        }
    }
    for (const auto& [start, end] :
         {std::pair(corners[0], corners[1]), {corners[0], corners[2]}, {corners[1], corners[2]}}) {
        const BFVector3 edge = end.d - start.d;
        const float along = end.along - start.along;
        const float c1 = along * start.along - k * edge.Dot(start.d);
        const float c2 = along * along - k * edge.LengthSquared();
        // The best point, -c1 / c2 along the edge, must be inside, on the edge and in front of the apex.
        if (c2 < 0 && c1 * c1 >= start.c0 * c2 && 0 <= c1 && c1 <= -c2 && c2 * start.along <= c1 * along) {
            return true;
        }
    }
    // The only case left: the cone passes through the middle of the triangle.
    const auto hit = RayPlaneIntersect({cone.apex, cone.axis}, plane);
    return hasArea && hit && *hit >= 0 &&
           PointInTriangle(cone.apex + *hit * cone.axis, triangle, plane.normal);
}
