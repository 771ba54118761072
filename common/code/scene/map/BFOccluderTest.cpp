#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFBox.h"
#include "common/code/scene/map/BFPolygonOccluder.h"
#include "common/code/scene/map/BFQuadOccluder.h"
#include "common/code/scene/map/BFVolumeOccluder.h"

#include <gtest/gtest.h>
#include <sstream>

namespace {

// A wall at x = 10, 4 wide and 4 high, as maps store it.
std::stringstream MakeWall(bool limited, bool oneSided)
{
    std::stringstream file;
    WriteBytes(file, std::uint16_t(7));
    WriteBytes(file, std::uint8_t(limited));
    if (limited) {
        WriteBytes(file, std::uint8_t(0));
        WriteBytes(file, 5.0f);
    }
    WriteBytes(file, std::uint8_t(0));
    WriteBytes(file, std::uint8_t(oneSided));
    WriteBytes(file, 4);
    for (const BFVector3& corner : {BFVector3{10, -2, -2}, {10, -2, 2}, {10, 2, 2}, {10, 2, -2}}) {
        WriteBytes(file, corner);
    }
    return file;
}

} // namespace

TEST(BFPolygonOccluder, HidesWhatLiesBehindIt)
{
    BFPolygonOccluder wall;
    std::stringstream file = MakeWall(false, false);
    ASSERT_TRUE(wall.ReadChunk(file, 2));
    const struct {
        const char* name;
        BFVector3 eye;
        BFSphere sphere;
        bool hidden;
    } kCases[] = {
        {"behind", {}, {{20, 0, 0}, 1}, true},
        {"in front", {}, {{5, 0, 0}, 1}, false},
        {"sticks out at the side", {}, {{20, 3.5f, 0}, 1}, false},
        {"behind, from the other side", {20, 0, 0}, {{0, 0, 0}, 1}, true},
        {"the shadow moves with the eye", {0, -4, 0}, {{20, 3.5f, 0}, 1}, true},
    };
    for (const auto& c : kCases) {
        ASSERT_TRUE(wall.UpdateForEye(c.eye));
        EXPECT_EQ(wall.OccludesSphere(c.sphere), c.hidden) << c.name;
        const float r = c.sphere.radius / 2;
        const BFVector3 reach = {r, r, r};
        const BFBox box = {c.sphere.center - reach, c.sphere.center + reach};
        EXPECT_EQ(wall.OccludesBox(box.GetCorners()), c.hidden) << c.name;
    }
}

TEST(BFPolygonOccluder, IsOnlyActiveForSomeEyePositions)
{
    const struct {
        const char* name;
        bool limited, oneSided;
        BFVector3 eye;
        bool inEffect;
    } kCases[] = {
        {"one-sided, from behind", false, true, {0, 0, 0}, true},
        {"one-sided, from its front", false, true, {20, 0, 0}, false},
        {"limited, near", true, false, {7, 0, 0}, true},
        {"limited, far in front of its middle", true, false, {4.9f, 0, 0}, false},
        {"limited, far to the side", true, false, {10, 9, 0}, false},
    };
    for (const auto& c : kCases) {
        BFPolygonOccluder wall;
        std::stringstream file = MakeWall(c.limited, c.oneSided);
        ASSERT_TRUE(wall.ReadChunk(file, 2));
        EXPECT_EQ(wall.UpdateForEye(c.eye), c.inEffect) << c.name;
    }
    std::string damaged = MakeWall(false, false).str();
    damaged[5] = 5; // one corner too many
    std::istringstream file(damaged);
    EXPECT_FALSE(BFPolygonOccluder().ReadChunk(file, 2));
}

TEST(BFQuadOccluder, TurnsTowardsTheEye)
{
    std::stringstream file;
    WriteBytes(file, std::uint16_t(1)); // the first version has nothing else before the shape
    for (const float value :
         {10.0f, 0.0f, -5.0f, 0.0f, 0.0f, 1.0f, 10.0f, 2.0f}) { // base, axis, height, width
        WriteBytes(file, value);
    }
    BFQuadOccluder tree(BFQuadOccluder::kRectangle);
    ASSERT_TRUE(tree.ReadChunk(file, 1));
    for (const BFVector3& toEye : {BFVector3{-10, 0, 0}, {0, 10, 0}, {7, -7, 0}}) {
        const BFVector3 middle = {10, 0, 0};
        ASSERT_TRUE(tree.UpdateForEye(middle + toEye));
        EXPECT_TRUE(tree.OccludesSphere({middle - toEye, 1}));
        EXPECT_FALSE(tree.OccludesSphere({middle + 0.5f * toEye, 1}));
    }
}

TEST(BFVolumeOccluder, HidesInsideOrOutside)
{
    BFVolumeOccluder box;
    box.SetPlanes({{BFPlane({1, 0, 0}, 5), BFPlane({-1, 0, 0}, 5), BFPlane({0, 1, 0}, 5),
                    BFPlane({0, -1, 0}, 5), BFPlane({0, 0, 1}, 5), BFPlane({0, 0, -1}, 5)}});
    for (const auto& [x, inside, outside] :
         {std::tuple(4.0f, true, false), {5.0f, false, false}, {6.0f, false, true}}) {
        box.SetHidesOutside(false);
        EXPECT_EQ(box.OccludesSphere({{x, 0, 0}, 1}), inside) << x;
        box.SetHidesOutside(true);
        EXPECT_EQ(box.OccludesSphere({{x, 0, 0}, 1}), outside) << x;
    }
}
