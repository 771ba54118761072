#include "common/code/core/BFSphere.h"
#include "common/code/core/BFBox.h"
#include "common/code/core/BFPlane.h"

#include <gtest/gtest.h>
#include <random>

namespace {

TEST(BFPlane, PointsRunClockwiseSeenFromTheFront)
{
    BFPlane plane;
    ASSERT_TRUE(plane.SetFromPoints({0, 0, 1}, {1, 0, 1}, {0, 1, 1}));
    EXPECT_EQ(plane.normal, (BFVector3{0, 0, -1}));
    EXPECT_EQ(plane.Classify({5, 5, 0}), BFPlane::kFront);
    EXPECT_EQ(plane.Classify({5, 5, 2}), BFPlane::kBehind);
    EXPECT_EQ(plane.Classify({5, 5, 1.005f}), BFPlane::kOn);
    EXPECT_EQ(plane.ProjectPoint({2, 3, 9}), (BFVector3{2, 3, 1}));
    EXPECT_EQ(BFPlane({0, 0, 2}, -2).ProjectPointAnyNormal({2, 3, 9}), (BFVector3{2, 3, 1}));
    EXPECT_FALSE(plane.SetFromPoints({0, 0, 0}, {1, 1, 1}, {2, 2, 2}));
}

TEST(BFBox, ContainsAllAddedPoints)
{
    BFBox box;
    box.SetFromPoints(std::array<BFVector3, 3>{{{1, 5, 0}, {-1, 0, 2}, {0, 0, 0}}});
    EXPECT_EQ(box.GetCorner(0), (BFVector3{-1, 0, 0}));
    EXPECT_EQ(box.GetCorner(5), (BFVector3{-1, 5, 2}));
    EXPECT_EQ(box.GetCorner(8), BFVector3());
    EXPECT_TRUE(box.Contains({-1.0000009f, 0, 0}));
    EXPECT_FALSE(box.Contains({-1.00001f, 0, 0}));
    EXPECT_TRUE(box.Contains2D({0, 0, 99}));
    EXPECT_EQ(box.GetCenter(), (BFVector3{0, 2.5f, 1}));
    EXPECT_NEAR(box.GetRadius(), std::sqrt(8.25f), 1e-4f);
}

TEST(BFSphere, ContainsAllPointsOfAVertexBuffer)
{
    struct Vertex {
        BFVector3 position;
        float other[5];
    };
    std::mt19937 random;
    std::uniform_real_distribution<float> place(-1, 1);
    std::vector<Vertex> vertices(200);
    for (Vertex& vertex : vertices) {
        vertex = {{3 + place(random), place(random), place(random)}, {99, 99, 99, 99, 99}};
    }
    BFSphere sphere;
    sphere.SetFromPoints(&vertices[0].position, vertices.size(), sizeof(Vertex));
    for (const Vertex& vertex : vertices) {
        EXPECT_TRUE(sphere.Contains(vertex.position, 1e-4f));
    }
    EXPECT_LT(sphere.radius, 1.2f * std::sqrt(3.0f));

    // Points so close together that their distance counts as zero.
    const BFVector3 kClose[] = {{}, {1e-8f, 0, 0}, {0, 1e-8f, 0}};
    sphere.SetFromPoints(kClose, 3);
    EXPECT_EQ(sphere.center, BFVector3());
    sphere.SetFromPoints(nullptr, 0);
    EXPECT_EQ(sphere.radius, 0);
    EXPECT_TRUE((BFSphere{{0, 0, 0}, 1}.Intersects({{3, 0, 0}, 2}))); // touching counts
}

} // namespace
