/*
 * Keeps the smallest and largest coordinates of a set of points and answers questions about the
 * space between them. A box grows through AddPoint, which both forms of SetFromPoints use after
 * giving it a starting state. The centre, radius and corners make sense only once the box holds a
 * point.
 */
#pragma once

#include "common/code/core/BFVector3.h"

#include <array>
#include <limits>
#include <span>

// An axis-aligned box.
struct BFBox {
    BFVector3 min, max;

    // The corners aren't sorted: minimum must not exceed maximum on any axis, or the box counts as
    // inverted.
    void Set(const BFVector3& minimum, const BFVector3& maximum) { min = minimum, max = maximum; }
    void SetFromPoints(const BFVector3& a, const BFVector3& b) // two opposite corners
    {
        Set(a, a);
        AddPoint(b);
    }
    void SetFromPoints(std::span<const BFVector3> points) // without points: inverted, ready for AddPoint
    {
        constexpr float kMost = std::numeric_limits<float>::max();
        // The first point added is below this min and above this max, so it becomes both.
        Set({kMost, kMost, kMost}, {-kMost, -kMost, -kMost});
        for (const BFVector3& p : points) {
            AddPoint(p);
        }
    }
    void AddPoint(const BFVector3& p)
    {
        // The old bound comes first on purpose: when a comparison with NaN is false, std::min and
        // std::max return their first argument, so a NaN coordinate leaves the box as it was.
        min = {std::min(min.x, p.x), std::min(min.y, p.y), std::min(min.z, p.z)};
        max = {std::max(max.x, p.x), std::max(max.y, p.y), std::max(max.z, p.z)};
    }

    bool Contains(const BFVector3& p) const // within the tolerance
    {
        const BFVector3 below = min - p;
        const BFVector3 above = p - max;
        return std::max({below.x, below.y, below.z, above.x, above.y, above.z}) <= kBFTolerance;
    }
    // Ignores z and, unlike Contains, allows no tolerance.
    bool Contains2D(const BFVector3& p) const
    {
        return min.x <= p.x && p.x <= max.x && min.y <= p.y && p.y <= max.y;
    }

    BFVector3 GetCorner(unsigned i) const { return i < 8 ? GetCorners()[i] : BFVector3(); }
    // Corner i + 4 lies above corner i; corner 0 is min and corner 6 is max.
    std::array<BFVector3, 8> GetCorners() const // once round the bottom, then the top
    {
        return {{{min.x, min.y, min.z},
                 {min.x, max.y, min.z},
                 {max.x, max.y, min.z},
                 {max.x, min.y, min.z},
                 {min.x, min.y, max.z},
                 {min.x, max.y, max.z},
                 {max.x, max.y, max.z},
                 {max.x, min.y, max.z}}};
    }
    BFVector3 GetCenter() const { return min + (max - min) * 0.5f; }
    // Half the diagonal: a box of 2 x 4 x 4 has a radius of 3.
    float GetRadius() const { return BFVector3::Distance(GetCenter(), min); } // radius of the bounding sphere
};
