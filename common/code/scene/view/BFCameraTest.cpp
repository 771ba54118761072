/*
 * Checks the camera's projection, culling and look rotation against values that can be worked out
 * by hand. MakeCamera fills in the settings and calls UpdateMatrices, without which they have no
 * effect. Only the clip plane test creates a renderer; the others rely on the camera's settings
 * alone.
 */
#include "common/code/scene/map/BFOccluder.h"
#include "common/code/scene/view/TestRenderer.h"

#include <gtest/gtest.h>

namespace {

// At distance 10 from the eye, the view reaches 10 to each side, with left at positive y, and 5 up
// and down. The near plane lies at x = 2, the far plane at x = 101.
BFCamera MakeCamera() // looks along x, and sees 45 degrees to each side
{
    BFCamera camera;
    camera.SetLookAt({1, 0, 0}, {3, 0, 0}, {0, 0, 1});
    camera.mFieldOfView = kBFPi / 2;
    camera.mAspect = 2;
    camera.mNear = 1;
    camera.mFar = 100;
    camera.UpdateMatrices();
    return camera;
}

} // namespace

TEST(BFCamera, ProjectsToTheScreen)
{
    // At distance 10 the depth is 100 / 99 * (1 - 1 / 10) = 0.90909. At distance 200 this formula
    // would exceed 1, so the last case expects a limit.
    const struct {
        const char* name;
        BFVector3 point;
        float x, y, depth;
    } kCases[] = {
        {"near, in the middle", {2, 0, 0}, 319.5f, 239.5f, 0},
        {"left edge", {11, 10, 0}, 0, 239.5f, 0.90909f},
        {"top", {11, 0, 5}, 319.5f, 0, 0.90909f},
        {"beyond the far plane", {201, 0, 0}, 319.5f, 239.5f, 1},
    };
    const BFCamera camera = MakeCamera();
    for (const auto& c : kCases) {
        const BFVector4 screen = camera.ProjectToScreen(c.point);
        EXPECT_NEAR(screen.x, c.x, 0.01f) << c.name;
        EXPECT_NEAR(screen.y, c.y, 0.01f) << c.name;
        EXPECT_NEAR(screen.z, c.depth, 1e-4f) << c.name;
    }
}

TEST(BFCamera, PartOfTheImageMatchesTheWhole)
{
    const BFCamera whole = MakeCamera();
    BFCamera part = MakeCamera();
    part.mPart = {0.5f, 1, 0.25f, 0.5f};
    part.mViewport = {320, 640, 120, 240};
    part.UpdateMatrices();
    // The first point lies 0.6 across the whole image and 0.4 down, which is inside the part.
    for (const BFVector3& point : {BFVector3{11, -2, 1}, {21, -15, 4}}) {
        const BFVector4 expected = whole.ProjectToScreen(point), screen = part.ProjectToScreen(point);
        EXPECT_NEAR(screen.x, expected.x, 1);
        EXPECT_NEAR(screen.y, expected.y, 1);
        EXPECT_FALSE(part.IsSphereCulled({point, 0.1f}));
    }
    EXPECT_TRUE(part.IsSphereCulled({{11, 2, 1}, 0.1f}));
    EXPECT_TRUE(part.IsSphereCulled({{11, -2, -1}, 0.1f}));
}

TEST(BFCamera, CullsInvisibleSpheresAndBoxes)
{
    // The close sphere is 2 from the eye, where the view reaches only 1 up and down, so it crosses
    // both planes. It just touches the near plane, which still counts as inside.
    const struct {
        const char* name;
        BFSphere sphere;
        bool culled;
        int planesLeft; // still active for the node's children
    } kCases[] = {
        {"in the middle", {{50, 0, 0}, 1}, false, 0},
        {"across the left edge", {{11, 10, 0}, 1}, false, 1},
        {"behind", {{0, 0, 0}, 1}, true, 6},
        {"close, cut off above and below", {{3, 0, 0}, 1}, false, 2},
        {"too far", {{103, 0, 0}, 1}, true, 6},
        {"above", {{11, 0, 8}, 1}, true, 6},
    };
    BFCamera camera = MakeCamera();
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.name);
        EXPECT_EQ(camera.IsSphereCulled(c.sphere), c.culled);
        BFCamera::PlaneMask planes = 0;
        EXPECT_EQ(camera.CullSphereMasked(c.sphere, planes), c.culled);
        if (!c.culled) {
            EXPECT_EQ(std::popcount(camera.GetActivePlanes()), c.planesLeft);
        }
        camera.RestorePlanes(planes);
        EXPECT_EQ(camera.GetActivePlanes(), 0x3F);
    }
    const auto isBoxCulled = [&](BFVector3 min, BFVector3 max) {
        return camera.IsBoxCulled(BFBox{min, max}.GetCorners());
    };
    // No corner of this box is in the frustum, but no single plane has all corners outside, so it
    // must stay visible.
    EXPECT_FALSE(isBoxCulled({-50, -50, -1}, {200, 50, 1}));
    EXPECT_TRUE(isBoxCulled({-50, -50, -1}, {0, 50, 1}));
}

TEST(BFCamera, CullsBehindAMirrorsClipPlane)
{
    TestRenderer renderer;
    // Must be set before MakeCamera, whose UpdateMatrices picks it up. The sphere's centre is then
    // at distance 15 - 20 = -5, further out than its radius.
    renderer.SetClipPlane(BFPlane({1, 0, 0}, -20));
    BFCamera camera = MakeCamera();
    EXPECT_TRUE(camera.IsSphereCulled({{15, 0, 0}, 1}));
    renderer.SetClipPlane({});
    camera.UpdateFrustum();
    EXPECT_FALSE(camera.IsSphereCulled({{15, 0, 0}, 1}));
    // The base matrix moves nodes by 30 on the way to the world.
    renderer.SetBaseMatrix(BFMatrix::FromTranslation({30, 0, 0}));
    camera.UpdateFrustum();
    EXPECT_FALSE(camera.IsSphereCulled({{-15, 0, 0}, 1}));
}

TEST(BFCamera, LookRotationFacesTheDirection)
{
    // The last direction is parallel to `up`, so the two vectors alone don't determine the roll.
    for (const BFVector3& direction : {BFVector3{0, 1, 0}, BFVector3{-3, 1, 2}, BFVector3{0, 0, -1}}) {
        const BFQuaternion q = BFCamera::LookRotation(direction, {0, 0, 1});
        EXPECT_NEAR(q.Rotate({1, 0, 0}).Dot(direction.GetNormalized()), 1, 1e-5);
        EXPECT_NEAR(q.Rotate({0, 1, 0}).z, 0, 1e-5); // keeps the horizon level
    }
}
