/*
 * Checks the plane geometry against small cases worked out by hand, mostly in tables. The first
 * table puts each pair of segments through both meeting tests, since their verdicts can differ for
 * parallel lines. Results compared with plain equality come from small whole numbers, which a
 * float holds exactly.
 */
#include "common/code/core/BFIntersect2D.h"

#include <gtest/gtest.h>

namespace {

TEST(BFIntersect2D, DetectsWhetherSegmentsAndLinesMeet)
{
    using enum BFLineMeeting;
    // Turning b round flips the sign of f in SegmentsMeet2D, which reaches both branches of its
    // range check. For the pair side by side, f is 0 but d is not, so the segments are apart,
    // while Intersect2DLines goes by direction alone.
    const struct {
        const char* name;
        BFVector2 a0, a1, b0, b1;
        BFLineMeeting segments, lines;
    } kCases[] = {
        {"crossing", {0, 0}, {2, 2}, {0, 2}, {2, 0}, kMeet, kMeet},
        {"crossing, turned round", {0, 0}, {2, 2}, {2, 0}, {0, 2}, kMeet, kMeet},
        {"touching at an end", {0, 0}, {2, 0}, {2, 0}, {3, 5}, kMeet, kMeet},
        {"crossing beyond an end", {0, 0}, {2, 2}, {2, 1}, {9, 0}, kApart, kApart},
        {"extents apart", {0, 0}, {1, 1}, {5, 0}, {5, 9}, kApart, kApart},
        {"overlapping on one line", {0, 0}, {2, 2}, {1, 1}, {3, 3}, kParallel, kParallel},
        {"side by side", {0, 0}, {2, 2}, {0, 1}, {2, 3}, kApart, kParallel},
    };
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.name);
        EXPECT_EQ(SegmentsMeet2D(c.a0, c.a1, c.b0, c.b1), c.segments);
        EXPECT_EQ(Intersect2DLines(c.a0, c.a1, c.b0, c.b1).meeting, c.lines);
    }
    // The crossing lies beyond the end of a, at t = 15 / 5 = 3, yet its point is still returned.
    const BFLineCrossing crossing = Intersect2DLines({0, 0}, {1, 0}, {3, -1}, {3, 4});
    EXPECT_EQ(crossing.t, 3);
    EXPECT_EQ(crossing.point, (BFVector2{3, 0}));
}

TEST(BFIntersect2D, TrianglesIncludeTheirEdges)
{
    const BFVector2 a = {0, 0}, upright = {0, 4}, b = {4, 1}, c = {4, 4};
    const struct {
        BFVector2 p;
        bool inside;
    } kCases[] = {{{1, 2}, true},      {{0, 2}, true},     {{2, 4}, true},
                  {{-0.1f, 2}, false}, {{1, 4.1f}, false}, {{2, 1}, false}};
    for (const auto& [p, inside] : kCases) {
        EXPECT_EQ(PointInTriangle2D(p, a, upright, c), inside) << p; // vertical first edge: a special case
        EXPECT_EQ(PointInTriangle2D(p, a, c, upright), inside) << p;
    }
    EXPECT_TRUE(PointInTriangle2D({3, 2}, a, b, c));
    EXPECT_FALSE(PointInTriangle2D({2, 2}, a, {1, 1}, {4, 4}));
    EXPECT_FALSE(PointInTriangle2D(a, a, a, a));
}

TEST(BFIntersect2D, MeasuresDistanceToASegment)
{
    // The nearest place is the start, the inside, the end and the point itself: (7, 4) is (3, 4)
    // away from the end, so 9 + 16 = 25.
    const std::pair<BFVector2, float> kCases[] = {{{-3, 4}, 25}, {{2, 3}, 9}, {{7, 4}, 25}, {{1, 0}, 0}};
    for (const auto& [p, squared] : kCases) {
        EXPECT_FLOAT_EQ(PointSegmentDistanceSquared2D(p, {0, 0}, {4, 0}), squared) << p;
    }
    // The position isn't clamped to the segment: 24 / 16 = 1.5.
    const auto [foot, t] = ProjectOntoLine2D({6, 3}, {0, 0}, {4, 0});
    EXPECT_EQ(foot, (BFVector2{6, 0}));
    EXPECT_EQ(t, 1.5f);
}

} // namespace
