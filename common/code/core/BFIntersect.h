#pragma once

#include "common/code/core/BFPlane.h"
#include "common/code/core/BFSphere.h"

#include <optional>
#include <utility>

// A ray or a line. The direction may have any length, which is the unit of t.
struct BFRay {
    BFVector3 origin, direction;

    BFVector3 At(float t) const { return origin + t * direction; }
};

struct LineSegment {
    BFVector3 start, end;
};

struct BFTriangle {
    BFVector3 a, b, c;
};

// These return the t of BFRay::At where a ray meets the shape.
std::optional<float> RayPlaneIntersect(const BFRay& ray, const BFPlane& plane); // may be negative
// Both intersections, the nearest one in front of the origin first; nothing if the sphere lies behind it.
std::optional<std::pair<float, float>> RaySphereIntersect(const BFRay& ray, const BFSphere& sphere);
// The first intersection with an infinite vertical cylinder around a point; it may lie behind the origin.
std::optional<float> RayCylinderIntersect(const BFRay& ray, const BFVector2& axis, float radius);

BFVector3 ClosestPointOnSegment(const LineSegment& segment, const BFVector3& p);
float PointSegmentDistanceSquared(const LineSegment& segment, const BFVector3& p);
float PointSegmentDistance(const LineSegment& segment, const BFVector3& p);
float SegmentDistance(const LineSegment& s1, const LineSegment& s2);

float NearestOnLine(const BFRay& line, const BFVector3& p); // returns t
BFVector3 NearestPointOnLine(const BFRay& line, const BFVector3& p);
float PointLineDistanceSquared(const BFRay& line, const BFVector3& p); // direction must be normalised
// Where the lines through two segments come closest, from start (0) to end (1). Nothing for parallel lines.
std::optional<std::pair<float, float>> ClosestApproach(const LineSegment& a, const LineSegment& b);

// The point must lie on the triangle's plane.
bool PointInTriangle(const BFVector3& p, const BFTriangle& triangle, const BFVector3& normal);
// The weights of a, b and c for a point in the triangle. For a point outside, their sum exceeds 1.
BFVector3 BarycentricWeights(const BFTriangle& triangle, const BFVector3& p);

struct BFTriangleContact {
    BFVector3 point; // the triangle's closest point to the centre
    float distance;
    bool onEdge;
};
std::optional<BFTriangleContact> SphereTouchesTriangle(const BFTriangle& triangle, const BFPlane& plane,
                                                       const BFSphere& sphere);

struct BFCone {
    BFVector3 apex, axis; // axis has unit length
    float halfAngle, range;
};
// The range only limits the distance to the triangle's plane: enough to drop lights that can't reach it.
bool ConeTouchesTriangle(const BFTriangle& triangle, const BFCone& cone);
