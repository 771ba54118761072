/*
 * Finds meetings, containment and distances in the plane from cross and dot products, without
 * shared state. Places on a line are fractions of the segment, 0 at its start and 1 at its end.
 * The segment test compares them undivided, while the line test divides and so can also return the
 * crossing point.
 */
#include "common/code/core/BFIntersect2D.h"

// Franklin Antonio's test from Graphics Gems III: comparing their extents rules out most pairs.
BFLineMeeting SegmentsMeet2D(const BFVector2& a0, const BFVector2& a1, const BFVector2& b0,
                             const BFVector2& b1)
{
    const auto apart = [&](float BFVector2::* axis) {
        const auto [aLow, aHigh] = std::minmax(a0.*axis, a1.*axis);
        const auto [bLow, bHigh] = std::minmax(b0.*axis, b1.*axis);
        return aHigh < bLow || bHigh < aLow;
    };
    if (apart(&BFVector2::x) || apart(&BFVector2::y)) {
        return BFLineMeeting::kApart;
    }
    const BFVector2 a = a1 - a0;
    const BFVector2 b = b0 - b1;
    const BFVector2 c = a0 - b0;
    const float f = b.Cross(a); // the positions on a and b are d / f and e / f
    const float d = c.Cross(b);
    const float e = a.Cross(c);
    // Leaving out the division turns the range 0 to 1 into 0 to f, which runs backwards for a
    // negative f. With f == 0 only a place of exactly 0 passes, so parallel segments get through
    // only if they lie on one line.
    const auto onSegment = [f](float place) {
        return f > 0 ? 0 <= place && place <= f : f <= place && place <= 0;
    };
    if (!onSegment(d) || !onSegment(e)) {
        return BFLineMeeting::kApart;
    }
    return f == 0 ? BFLineMeeting::kParallel : BFLineMeeting::kMeet;
}

BFLineCrossing Intersect2DLines(const BFVector2& a0, const BFVector2& a1, const BFVector2& b0,
                                const BFVector2& b1)
{
    const BFVector2 a = a1 - a0;
    const BFVector2 b = b1 - b0;
    const float determinant = a.Cross(b);
    if (IsNearlyZero(determinant)) {
        return {BFLineMeeting::kParallel, 0, {}};
    }
    const float t = (b0 - a0).Cross(b) / determinant;
    const float u = (b0 - a0).Cross(a) / determinant;
    const bool meet = 0 <= t && t <= 1 && 0 <= u && u <= 1;
    return {meet ? BFLineMeeting::kMeet : BFLineMeeting::kApart, t, a0 + t * a};
}

bool PointInTriangle2D(const BFVector2& p, const BFVector2& a, const BFVector2& b, const BFVector2& c)
{
    const BFVector2 d1 = b - a;
    const BFVector2 d2 = c - a;
    const BFVector2 q = p - a; // s * d2 + t * d1
    float s, t;
    // The general case divides by d1.x, so a vertical first edge needs other equations. For a =
    // (0, 0), b = (4, 1), c = (4, 4) and p = (3, 2), s is 5 / 12 and t is 1 / 3; their sum of 3 /
    // 4 is inside.
    if (std::abs(d1.x) <= 0.00001f) {
        s = q.x / d2.x;
        t = (q.y - d2.y * s) / d1.y;
    } else {
        s = d1.Cross(q) / d1.Cross(d2);
        t = (q.x - d2.x * s) / d1.x;
    }
    return 0 <= s && s <= 1 && t >= 0 && s + t <= 1; // without an area, s and t are NaN: false
}

float PointSegmentDistanceSquared2D(const BFVector2& p, const BFVector2& a, const BFVector2& b)
{
    const BFVector2 ab = b - a;
    // If a equals b, the dot product is 0 and this returns, so equal ends don't reach the division
    // below.
    if ((p - a).Dot(ab) <= 0) {
        return (p - a).LengthSquared();
    }
    if ((p - b).Dot(ab) >= 0) {
        return (p - b).LengthSquared();
    }
    const float area = ab.Cross(p - a);
    return area * area / ab.LengthSquared();
}

std::pair<BFVector2, float> ProjectOntoLine2D(const BFVector2& p, const BFVector2& a, const BFVector2& b)
{
    const BFVector2 ab = b - a;
    if (FastSqrt((p - a).LengthSquared()) <= kBFTolerance) {
        return {a, 0};
    }
    const float t = ab.Dot(p - a) / ab.LengthSquared();
    return {a + t * ab, t};
}
