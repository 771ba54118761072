#include "common/code/scene/nodes/BFRayBundleNode.h"

#include <gtest/gtest.h>

namespace {

constexpr BFRayBundleNode::Settings kPlain = {.baseWidth = 4,
                                              .baseDepth = 4,
                                              .topWidth = 8,
                                              .topDepth = 8,
                                              .tiltX = 0,
                                              .tiltY = 0,
                                              .height = 4,
                                              .length = 2,
                                              .lengthNoise = {},
                                              .size = 1,
                                              .sizeNoise = {},
                                              .footNoise = {},
                                              .topNoise = {},
                                              .alpha = 0.5f,
                                              .alphaNoise = {},
                                              .firstColour = 0xFF102030,
                                              .secondColour = 0x80FFFFFF,
                                              .pattern = BFRayBundleNode::kGrid,
                                              .countX = 3,
                                              .countY = 3};

} // namespace

TEST(BFRayBundleNode, PlacesRaysInPatterns)
{
    const struct {
        BFRayBundleNode::Pattern pattern;
        std::size_t count;
        BFVector3 first;
    } kCases[] = {{BFRayBundleNode::kGrid, 9, {-1, -1, 0}},
                  {BFRayBundleNode::kDisc, 5, {0, -2, 0}},
                  {BFRayBundleNode::kStaggered, 5, {-1, -1, 0}}};
    for (const auto& c : kCases) {
        BFRayBundleNode::Settings settings = kPlain;
        settings.pattern = c.pattern;
        BFRayBundleNode node;
        ASSERT_TRUE(node.Rebuild(0, settings));
        ASSERT_EQ(node.GetRays().size(), c.count);
        EXPECT_EQ(node.GetRays()[0].foot, c.first);
        // Points to the matching spot on the ceiling, which is twice as wide.
        EXPECT_EQ(node.GetRays()[0].direction, (c.first + BFVector3{0, 0, 4}).GetNormalized());
        EXPECT_EQ(node.GetRays()[0].firstColour, 0x80102030u);
        EXPECT_EQ(node.GetRays()[0].secondColour, 0x40FFFFFFu);
    }
    BFRayBundleNode::Settings tooMany = kPlain;
    tooMany.countX = tooMany.countY = 0xFFFF;
    EXPECT_FALSE(BFRayBundleNode().Rebuild(0, tooMany));
}

TEST(BFRayBundleNode, MovesWithTime)
{
    BFRayBundleNode::Settings settings = kPlain;
    settings.lengthNoise = {1, 3};
    BFRayBundleNode node;
    ASSERT_TRUE(node.Rebuild(BFRayBundleNode::kLength | BFRayBundleNode::kFadesEndOn, settings));
    const BFRayBundleNode::Ray middle = node.GetRays()[4]; // vertical
    node.Animate(1.3f, {0, 0, 50});
    const float length = node.GetRays()[1].length;
    EXPECT_EQ(node.GetRays()[4].firstColour >> 24, 0u); // seen end-on
    EXPECT_GT(node.GetRays()[0].firstColour >> 24, 0u);
    node.Animate(1.1f, {50, 0, 0});
    EXPECT_EQ(node.GetRays()[4].firstColour >> 24, 0u);
    node.Animate(1.2f, {50, 0, 0}); // the game time has restarted
    EXPECT_EQ(node.GetRays()[4].firstColour, middle.firstColour);
    EXPECT_NE(node.GetRays()[1].length, length);
}
