#pragma once

#include "common/code/core/BFVector2.h"

#include <utility>

// Intersection tests in the ground plane.

enum class BFLineMeeting { kApart, kMeet, kParallel };

struct BFLineCrossing {
    BFLineMeeting meeting;
    float t = 0; // position along a: 0 at a0, 1 at a1
    BFVector2 point;
};

// Whether two segments meet. kParallel means that they lie on one line and may overlap. Needs no division.
BFLineMeeting SegmentsMeet2D(const BFVector2& a0, const BFVector2& a1, const BFVector2& b0,
                             const BFVector2& b1);
// Where the lines through two segments cross, even beyond the ends of the segments.
BFLineCrossing Intersect2DLines(const BFVector2& a0, const BFVector2& a1, const BFVector2& b0,
                                const BFVector2& b1);

// Edges count as inside; a triangle without area contains nothing.
bool PointInTriangle2D(const BFVector2& p, const BFVector2& a, const BFVector2& b, const BFVector2& c);

float PointSegmentDistanceSquared2D(const BFVector2& p, const BFVector2& a, const BFVector2& b);
// The foot of the perpendicular from p to the line through a and b, and its position from a (0) to b (1).
std::pair<BFVector2, float> ProjectOntoLine2D(const BFVector2& p, const BFVector2& a, const BFVector2& b);
