/*
 * Checks the intersection functions in space, some with answers that follow by hand, the segment
 * distance and the cone by comparison with dense sampling. The sampled tests draw from a generator
 * with its default seed, so a failing round comes up again in the next run. The floor's plane is
 * built from the corners of the floor triangle, which must therefore be defined first.
 */
#include "common/code/core/BFIntersect.h"

#include <gtest/gtest.h>
#include <random>

namespace {

const BFTriangle kFloor = {{0, 0, 0}, {4, 0, 0}, {0, 4, 0}};
const BFPlane kFloorPlane = {kFloor.a, kFloor.b, kFloor.c};

class RandomPoints {
public:
    // Braces evaluate from left to right, so the components are drawn in a fixed order. As
    // function arguments, their order would be up to the compiler.
    BFVector3 Next() { return {Component(), Component(), Component()}; }

private:
    float Component() { return mPlace(mRandom); }
    std::mt19937 mRandom;
    std::uniform_real_distribution<float> mPlace{-1, 1};
};

TEST(BFIntersect, RaysMeetPlanesSpheresAndCylinders)
{
    // t counts in lengths of the direction: falling from z = 6 by 2 per unit takes 3.
    EXPECT_EQ(RayPlaneIntersect({{1, 1, 6}, {0, 0, -2}}, kFloorPlane), 3);
    EXPECT_EQ(RayPlaneIntersect({{1, 1, 6}, {0, 0, 2}}, kFloorPlane), -3);
    EXPECT_FALSE(RayPlaneIntersect({{1, 1, 6}, {1, 0, 0}}, kFloorPlane));

    const BFSphere sphere = {{0, 0, 0}, 2};
    using Roots = std::pair<float, float>;
    EXPECT_EQ(RaySphereIntersect({{-4, 0, 0}, {1, 0, 0}}, sphere), Roots(2, 6));
    EXPECT_EQ(RaySphereIntersect({{0, 0, 0}, {1, 0, 0}}, sphere), Roots(2, -2));
    EXPECT_FALSE(RaySphereIntersect({{4, 0, 0}, {1, 0, 0}}, sphere));
    EXPECT_FALSE(RaySphereIntersect({{-4, 3, 0}, {1, 0, 0}}, sphere));
    EXPECT_FALSE(RaySphereIntersect({{0, 0, 0}, {0, 0, 0}}, sphere));

    EXPECT_EQ(RayCylinderIntersect({{-4, 0, 0}, {1, 0, 50}}, {0, 0}, 2), 2);
    EXPECT_FALSE(RayCylinderIntersect({{0, 0, 0}, {0, 0, 1}}, {0, 0}, 2));
}

TEST(BFIntersect, SegmentDistanceIsTheSmallestBetweenAnyPoints)
{
    RandomPoints points;
    const BFVector3 p = points.Next(), q = points.Next(), side = {0, 0.5f, 0};
    // Random points practically never give parallel or zero-length segments, so these cases are
    // written out.
    std::vector<std::pair<LineSegment, LineSegment>> cases = {
        {{p, q}, {p + side, q + side}}, // parallel
        {{p, q}, {p + side, p + side}}, // one is a point, then the other, then both
        {{p, p}, {q, q + side}},
        {{p, p}, {q, q}},
    };
    while (cases.size() < 60) {
        cases.push_back({{points.Next(), points.Next()}, {points.Next(), points.Next()}});
    }
    for (const auto& [s1, s2] : cases) {
        float smallest = 99;
        // The step of 1 / 256 is exact in binary, so the loop reaches s = 1. Samples can only
        // overestimate the distance, by at most half a step: 2 / 512 = 0.0039 for an s1 of length
        // 2.
        for (float s = 0; s <= 1; s += 1.0f / 256) {
            smallest = std::min(smallest, PointSegmentDistance(s2, s1.start + s * (s1.end - s1.start)));
        }
        EXPECT_NEAR(SegmentDistance(s1, s2), smallest, 0.004f);
    }
}

TEST(BFIntersect, FindsWhereLinesComeClosest)
{
    // The lines pass each other 5 apart. They are closest at x = 1 of 4 on the first and, from y =
    // -2 to 6, after 2 of 8 on the second.
    const auto places = ClosestApproach({{0, 0, 0}, {4, 0, 0}}, {{1, -2, 5}, {1, 6, 5}});
    ASSERT_TRUE(places);
    EXPECT_NEAR(places->first, 0.25f, 1e-5f);
    EXPECT_NEAR(places->second, 0.25f, 1e-5f);
    EXPECT_FALSE(ClosestApproach({{0, 0, 0}, {4, 0, 0}}, {{0, 1, 0}, {9, 1, 0}}));

    EXPECT_EQ(NearestPointOnLine({{0, 0, 0}, {2, 0, 0}}, {5, 3, 0}), (BFVector3{5, 0, 0}));
    EXPECT_EQ(NearestPointOnLine({{1, 0, 0}, {0, 0, 0}}, {5, 3, 0}), (BFVector3{1, 0, 0}));
    EXPECT_EQ(PointLineDistanceSquared({{0, 0, 0}, {1, 0, 0}}, {5, 3, 0}), 9);
}

TEST(BFIntersect, SphereTouchesFaceOrEdge)
{
    const auto face = SphereTouchesTriangle(kFloor, kFloorPlane, {{1, 1, 0.5f}, 1});
    ASSERT_TRUE(face);
    EXPECT_FALSE(face->onEdge);
    EXPECT_EQ(face->point, (BFVector3{1, 1, 0}));
    const auto edge = SphereTouchesTriangle(kFloor, kFloorPlane, {{1, -2, 0}, 2}); // just touching
    ASSERT_TRUE(edge);
    EXPECT_TRUE(edge->onEdge);
    EXPECT_EQ(edge->point, (BFVector3{1, 0, 0}));
    EXPECT_FALSE(SphereTouchesTriangle(kFloor, kFloorPlane, {{1, 1, 2}, 1}));
    EXPECT_FALSE(SphereTouchesTriangle(kFloor, kFloorPlane, {{-2, -2, 0}, 2}));
    // The point's x and y are 1 / 4 and 2 / 4 of the legs, which gives the weights of b and c; a
    // gets the rest.
    EXPECT_LT(BFVector3::Distance(BarycentricWeights(kFloor, {1, 2, 0}), {0.25f, 0.25f, 0.5f}), 1e-5f);
}

// Compares with many sample points of the triangle. Cases that only graze the cone are left out.
TEST(BFIntersect, ConeTouchesTrianglesWithAPointInside)
{
    RandomPoints points;
    int touching = 0;
    for (int round = 0; round < 2000; ++round) {
        const BFTriangle triangle = {points.Next(), points.Next(), points.Next()};
        // The half-angle grows from 0.05 to about 0.65 over the rounds, and the range of 99 leaves
        // only the angle to decide.
        const BFCone cone = {points.Next(), points.Next().GetNormalized(), 0.05f + 0.0003f * float(round),
                             99};
        if (std::abs(BFPlane(triangle.a, triangle.b, triangle.c).GetDistance(cone.apex)) < 0.05f) {
            continue; // too close for the spacing of the sample points
        }
        float nearest = 9; // the smallest angle to the axis
        constexpr int kSteps = 40;
        for (int i = 0; i <= kSteps; ++i) {
            for (int j = 0; j <= kSteps - i; ++j) {
                const BFVector3 p = triangle.a + float(i) / kSteps * (triangle.b - triangle.a) +
                                    float(j) / kSteps * (triangle.c - triangle.a);
                nearest = std::min(nearest, AngleBetweenDirections(p - cone.apex, cone.axis));
            }
        }
        const bool touches = ConeTouchesTriangle(triangle, cone);
        touching += touches;
        // A sample well inside the cone proves contact, so a small margin is enough. A miss proves
        // less: the true nearest point may lie between samples, and close to the apex that gap
        // spans a large angle, hence the wider margin below.
        if (nearest < cone.halfAngle - 0.01f) {
            EXPECT_TRUE(touches) << round;
        } else if (nearest > cone.halfAngle + 0.3f) {
            EXPECT_FALSE(touches) << round;
        }
    }
    EXPECT_GT(touching, 200);
    // The apex is 5 above the floor, so a range of 4 falls short and 6 reaches it.
    EXPECT_FALSE(ConeTouchesTriangle(kFloor, {{1, 1, 5}, {0, 0, -1}, 0.1f, 4}));
    EXPECT_TRUE(ConeTouchesTriangle(kFloor, {{1, 1, 5}, {0, 0, -1}, 0.1f, 6}));
}

} // namespace
