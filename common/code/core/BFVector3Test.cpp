/*
 * Checks normalizing, tolerant comparison, perpendicular bases and the signs of headings and
 * sides.
 */
#include "common/code/core/BFVector3.h"

#include <gtest/gtest.h>

namespace {

TEST(BFVector3, NormalizesAndKeepsZero)
{
    EXPECT_EQ((BFVector3{3, 4, 0}.GetNormalized()), (BFVector3{0.6f, 0.8f, 0}));
    EXPECT_EQ(BFVector3().GetNormalized(), BFVector3());
}

TEST(BFVector3, ComparesWithinTheTolerance)
{
    EXPECT_TRUE((BFVector3{1e-6f, -1e-6f, 0}.IsZero()));
    // Lies just beyond the tolerance, which the line above still meets.
    EXPECT_FALSE((BFVector3{2e-6f, 0, 0}.IsZero()));
    EXPECT_NE((BFVector3{1, 2, 3}), (BFVector3{1, 2, 3.00001f}));
}

TEST(BFVector3, BasisIsPerpendicular)
{
    // Unit vectors that take both branches: the first has x as its largest part, the others y or
    // z.
    for (const BFVector3& v : {BFVector3{1, 0, 0}, {0, 1, 0}, {0, 0, 1}, {0.6f, 0, 0.8f}, {0, -0.6f, 0.8f}}) {
        const auto [u, w] = BasisFromVector(v);
        EXPECT_NEAR(u.Dot(v), 0, 1e-6f) << v;
        EXPECT_NEAR(u.Length(), 1, 1e-5f) << v;
        EXPECT_EQ(w, v.Cross(u)) << v;
    }
}

TEST(BFVector2, HeadingsAndSidesArePositiveToTheLeft)
{
    const BFVector2 here = {1, 1};
    const struct {
        float facing;
        BFVector2 point;
        float heading;
    } kCases[] = {{0, {1, 3}, kBFPi / 2}, {0, {1, -3}, -kBFPi / 2}, {kBFPi / 2, {1, 9}, 0}, {1, {2, 1}, -1}};
    // In the last case the point lies along x while the view is turned 1 radian left of it, so the
    // heading is -1.
    for (const auto& c : kCases) {
        EXPECT_NEAR(RelativeHeading2D(here, c.facing, c.point), c.heading, 1e-5f) << c.facing << c.point;
    }
    EXPECT_EQ(SideOf2D({1, 0}, {5, 2}), 1);
    EXPECT_EQ(SideOf2D({1, 0}, {5, -2}), -1);
    EXPECT_EQ(SideOf2D({1, 0}, {-5, 0}), 0);
}

} // namespace
