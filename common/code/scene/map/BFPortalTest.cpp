#include "common/code/scene/map/BFPortal.h"

#include <gtest/gtest.h>

TEST(BFPortal, AcceptsItsCornersInEitherOrder)
{
    const std::array<BFVector3, 4> corners = {{{0, 0, 0}, {0, 0, 2}, {0, 4, 2}, {0, 4, 0}}};
    const std::array<BFVector3, 4> reversed = {corners[3], corners[2], corners[1], corners[0]};
    const struct {
        BFVector3 point, nearest;
        bool touches; // whether a sphere of radius 1 touches the portal
    } kCases[] = {
        {{0.5f, 1, 1}, {0, 1, 1}, true},
        {{1.5f, 1, 1}, {0, 1, 1}, false},
        {{0, 2, 2.5f}, {0, 2, 2}, true},
        {{0, 5, 3}, {0, 4, 2}, false},
    };
    for (const auto& order : {corners, reversed}) {
        BFPortal portal;
        portal.SetCorners(order);
        EXPECT_TRUE(portal.IsPointInside({0, 0, 1})); // on an edge
        EXPECT_FALSE(portal.IsPointInside({0, 5, 1}));
        EXPECT_TRUE(portal.RayHits({{-3, 0, 1}, {3, 1, 0}}));
        EXPECT_FALSE(portal.RayHits({{3, 0, 1}, {3, 1, 0}}));
        for (const auto& c : kCases) {
            EXPECT_EQ(portal.NearestPoint(c.point), c.nearest) << c.point;
            EXPECT_EQ(portal.SphereTouches({c.point, 1}).has_value(), c.touches) << c.point;
        }
    }
}
