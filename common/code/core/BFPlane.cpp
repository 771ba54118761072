/*
 * Builds a plane from three points and tells which side of it a point is on.
 */
#include "common/code/core/BFPlane.h"

bool BFPlane::SetFromPoints(const BFVector3& p0, const BFVector3& p1, const BFVector3& p2)
{
    // The order of the points decides the front: swapping p1 and p2 reverses the normal.
    normal = (p2 - p0).Cross(p1 - p0);
    if (normal.LengthSquared() <= kBFTolerance) {
        // The points are nearly on one line or coincide. The normal is already overwritten, d is
        // not.
        return false;
    }
    normal.Normalize();
    d = -normal.Dot(p0);
    return true;
}

BFPlane::Side BFPlane::Classify(const BFVector3& p) const
{
    const float distance = GetDistance(p);
    return distance > 0.01f ? kFront : distance < -0.01f ? kBehind : kOn;
}
