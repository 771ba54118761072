#pragma once

#include "common/code/core/BFVector2.h"

#include <utility>

// Questions about points and segments on the floor.

enum class BFLineMeeting { kApart, kMeet, kParallel };

struct BFLineCrossing {
    BFLineMeeting meeting;
    float t = 0; // from a0 (0) to a1 (1)
    BFVector2 point;
};

// Whether the segments meet; parallel only when they lie on one line and may overlap. Needs no division.
BFLineMeeting SegmentsMeet2D(const BFVector2& a0, const BFVector2& a1, const BFVector2& b0,
                             const BFVector2& b1);
// Where the lines through them cross, even when the segments do not reach so far.
BFLineCrossing Intersect2DLines(const BFVector2& a0, const BFVector2& a1, const BFVector2& b0,
                                const BFVector2& b1);

// Edges count as inside; a triangle without area contains nothing.
bool PointInTriangle2D(const BFVector2& p, const BFVector2& a, const BFVector2& b, const BFVector2& c);

float PointSegmentDistanceSquared2D(const BFVector2& p, const BFVector2& a, const BFVector2& b);
// The foot of the perpendicular on the line through a and b, and its place from a (0) to b (1).
std::pair<BFVector2, float> ProjectOntoLine2D(const BFVector2& p, const BFVector2& a, const BFVector2& b);
