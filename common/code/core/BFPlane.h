#pragma once

#include "common/code/core/BFVector3.h"

// The points p with normal * p + d = 0.
struct BFPlane {
    enum Side { kFront, kBehind, kOn };

    BFVector3 normal;
    float d = 0;

    BFPlane() = default;
    BFPlane(const BFVector3& unitNormal, float distance) : normal(unitNormal), d(distance) {}
    BFPlane(const BFVector3& p0, const BFVector3& p1, const BFVector3& p2) { SetFromPoints(p0, p1, p2); }

    // The points run clockwise as seen from the front. False if they lie on one line.
    bool SetFromPoints(const BFVector3& p0, const BFVector3& p1, const BFVector3& p2);

    float GetDistance(const BFVector3& p) const { return normal.Dot(p) + d; } // below 0 behind the plane
    Side Classify(const BFVector3& p) const;                                  // kOn: within a centimetre
    BFVector3 ProjectPoint(const BFVector3& p) const { return p - normal * GetDistance(p); }
    BFVector3 ProjectPointAnyNormal(const BFVector3& p) const // the normal may have any length
    {
        return p - normal * (GetDistance(p) / normal.LengthSquared());
    }
};
