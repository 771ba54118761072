#pragma once

#include "common/code/core/BFPlane.h"
#include "common/code/core/BFSphere.h"

#include <optional>
#include <utility>

// A ray or a line; the direction may have any length, which then is the unit of t.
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

// Where a ray meets something: the t of BFRay::At.
std::optional<float> RayPlaneIntersect(const BFRay& ray, const BFPlane& plane); // behind the origin too
// Both places, the nearest in front of the origin first; nothing when the sphere lies behind.
std::optional<std::pair<float, float>> RaySphereIntersect(const BFRay& ray, const BFSphere& sphere);
// An endless cylinder upright round a point; the first place, which may lie behind the origin.
std::optional<float> RayCylinderIntersect(const BFRay& ray, const BFVector2& axis, float radius);

BFVector3 ClosestPointOnSegment(const LineSegment& segment, const BFVector3& p);
float PointSegmentDistanceSquared(const LineSegment& segment, const BFVector3& p);
float PointSegmentDistance(const LineSegment& segment, const BFVector3& p);
float SegmentDistance(const LineSegment& s1, const LineSegment& s2);

float NearestOnLine(const BFRay& line, const BFVector3& p); // a t
BFVector3 NearestPointOnLine(const BFRay& line, const BFVector3& p);
float PointLineDistanceSquared(const BFRay& line, const BFVector3& p); // the direction of unit length
// Where the lines through two segments come closest, on each from start (0) to end (1). Nothing for
// parallel ones.
std::optional<std::pair<float, float>> ClosestApproach(const LineSegment& a, const LineSegment& b);

// Of a point on the triangle's plane.
bool PointInTriangle(const BFVector3& p, const BFTriangle& triangle, const BFVector3& normal);
// The weights of a, b and c that make up a point inside; outside their sum exceeds 1.
BFVector3 BarycentricWeights(const BFTriangle& triangle, const BFVector3& p);

struct BFTriangleContact {
    BFVector3 point; // of the triangle, the closest to the centre
    float distance;
    bool onEdge;
};
std::optional<BFTriangleContact> SphereTouchesTriangle(const BFTriangle& triangle, const BFPlane& plane,
                                                       const BFSphere& sphere);

struct BFCone {
    BFVector3 apex, axis; // of unit length
    float halfAngle, range;
};
// The range only counts straight to the triangle's plane: enough to drop lights that cannot reach it.
bool ConeTouchesTriangle(const BFTriangle& triangle, const BFCone& cone);
