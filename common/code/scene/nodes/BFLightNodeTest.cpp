/*
 * Tests the light that nodes cast on points, the reference counting and model space values of the
 * registry, and the geometry of projectors. The expected numbers are worked out by hand from small
 * distances and ranges. Where positions or directions matter, the tests set the fields first and
 * then call UpdateTransform, since the queries read the world transform.
 */
#include "common/code/scene/nodes/BFProjectorNode.h"
#include "common/code/scene/view/TestRenderer.h"

#include <gtest/gtest.h>

namespace {

BFVector3 AtAngle(float distance, float degrees) // the angle is measured from the x axis
{
    const auto [sin, cos] = SinCos(degrees * kBFPi / 180);
    return {distance * cos, distance * sin, 0};
}

} // namespace

TEST(BFLightNode, ComputesLightAtAPoint)
{
    // Cosine of 22.5 degrees, half of the default cone angle of 45.
    const float edge = std::cos(kBFPi / 8);
    // A diffuse red of 0.5 times the intensity of 4 makes 2, which the directional light returns
    // unchanged. The lamp divides it by the squared distance: 2 / 4 = 0.5 at a distance of 2 and 2
    // / 100 = 0.02 at 10. The ambient light uses mAmbient, which keeps its default colour, and so
    // gives 4.
    const struct {
        const char* name;
        BFLightNode::Kind kind;
        BFVector3 point;
        float red; // result for a light of 0.5 with intensity 4 and a range of 10
    } kCases[] = {
        {"ambient, anywhere", BFLightNode::kAmbient, {99, 0, 0}, 4},
        {"directional, anywhere", BFLightNode::kDirectional, {99, 0, 0}, 2},
        {"lamp", BFLightNode::kPoint, {0, 2, 0}, 0.5f},
        {"lamp, at its range", BFLightNode::kPoint, {0, 10, 0}, 0.02f},
        {"lamp, beyond", BFLightNode::kPoint, {0, 10.1f, 0}, 0},
        {"spot, on its axis", BFLightNode::kSpot, {2, 0, 0}, 0.5f},
        {"spot, near its edge", BFLightNode::kSpot, AtAngle(2, 20),
         0.5f * (std::cos(kBFPi / 9) - edge) / (1 - edge)},
        {"spot, past its edge", BFLightNode::kSpot, AtAngle(2, 25), 0},
        {"spot, behind it", BFLightNode::kSpot, {-2, 0, 0}, 0},
    };
    for (const auto& c : kCases) {
        BFLightNode light;
        light.mKind = c.kind;
        light.mIntensity = 4;
        light.mDiffuse.red = 0.5f;
        light.mRange = 10;
        // The default local direction is the x axis, so the spot's cases measure their angles from
        // there.
        light.UpdateTransform();
        EXPECT_NEAR(light.LightPoint(c.point).colour.red, c.red, 1e-4) << c.name;
    }
}

TEST(BFLightNode, FadesOutSoftlyBeyondItsRange)
{
    BFLightNode light;
    light.mRange = 2;
    light.UpdateTransform();
    // Returns what a single call adds to black.
    const auto add = [&](float distance, bool soft) {
        BFColor sum = {0, 0, 0, 1};
        light.AddPointContribution(sum, {distance, 0, 0}, soft);
        return sum.red;
    };
    // More than half a unit inside the range there is no fading, even with soft set.
    EXPECT_NEAR(add(1, true), 1, 1e-5);
    EXPECT_EQ(add(2.5f, false), 0);
    // The distance is 0.5 past the range and the fade starts 0.5 before it, so the exponent is -5
    // * 1 * 1; 6.25 is the squared distance.
    EXPECT_NEAR(add(2.5f, true), std::exp(-5.0f) / 6.25f, 1e-5);
    // The outer limit itself, range + 1, is already excluded.
    EXPECT_EQ(add(3, true), 0);
}

TEST(BFLightRegistry, KeepsLightUntilItsLastRelease)
{
    BFLightRegistry registry;
    BFLightNode lamp, off, ambient;
    BFProjectorNode projector;
    off.mEnabled = false;
    ambient.mKind = BFLightNode::kAmbient;
    ambient.mIntensity = 0.25f;
    // The second lamp only raises the count of the first, and the disabled light is ignored. That
    // leaves the lamp and the ambient light in the dynamic list and the projector in its own.
    for (BFLightNode* light : std::initializer_list<BFLightNode*>{&lamp, &lamp, &off, &ambient, &projector}) {
        registry.Activate(*light, 0);
    }
    EXPECT_EQ(registry.GetLights(BFLightRegistry::kDynamic).size(), 2u);
    EXPECT_EQ(registry.GetLights(BFLightRegistry::kProjected).size(), 1u);
    EXPECT_EQ(registry.GetAmbientColour().red, 0.25f);
    EXPECT_FALSE(registry.Find(off));
    // Two activations need two releases, so the lamp survives this one.
    registry.Release(lamp);
    EXPECT_TRUE(registry.Find(lamp));
    registry.Release(lamp);
    EXPECT_FALSE(registry.Find(lamp));

    lamp.SetPosition({10, 4, 0}); // reactivated lights use their new position
    lamp.mRange = 6;
    lamp.UpdateTransform();
    registry.Activate(lamp, 0);
    // The lamp is 4 along y from the model's origin. Undoing the quarter turn about z puts it on
    // the x axis, and the scale of 2 halves the distance to 2. The direction is turned the same
    // way but keeps its length, and the range of 6 becomes 3.
    registry.TransformToModelSpace(
        {{10, 0, 0}, BFQuaternion().SetFromAxisAngle({0, 0, 1}, kBFPi / 2).ToMatrix3(), 2});
    const BFLightRegistry::Entry& entry = *registry.Find(lamp);
    EXPECT_EQ(entry.modelPosition, (BFVector3{2, 0, 0}));
    EXPECT_EQ(entry.modelDirection, (BFVector3{0, -1, 0}));
    EXPECT_EQ(entry.modelRange, 3);
}

// The volume, ProjectPoint and the texture matrix must agree.
TEST(BFProjectorNode, TextureCoordinatesMatchTheVolume)
{
    // An arbitrary axis, an offset and a scale other than 1, so that a mistake in any part of the
    // conversion to model space shows up.
    const BFTransform model = {{3, -1, 2}, BFQuaternion().SetFromAxisAngle({1, 2, 3}, 1).ToMatrix3(), 2};
    for (const auto projection : {BFProjectorNode::kPerspective, BFProjectorNode::kOrthographic}) {
        BFProjectorNode projector;
        projector.mProjection = projection;
        projector.mWidth = 2;
        projector.mHeight = 1;
        projector.mNear = 1;
        projector.mFar = 10;
        projector.SetPosition({5, 5, 5});
        projector.SetOrientation(BFQuaternion().SetFromAxisAngle({3, 2, 1}, 2));
        projector.UpdateTransform();
        // Must precede BuildPlaneSet and ProjectPoint, which work in the space of this model.
        projector.PrepareForModel(model);
        const BFFrustumPlanes modelPlanes = projector.BuildPlaneSet();
        const BFMatrix texture = projector.BuildDeviceTextureMatrix();
        const BFTransform& world = projector.GetWorld();
        const auto isInside = [](const BFFrustumPlanes& planes, const BFVector3& p) {
            return std::ranges::all_of(planes.planes,
                                       [&](const BFPlane& side) { return side.GetDistance(p) >= 0; });
        };
        // The samples lie just inside and just outside each side of the volume: x runs from 1 to
        // 10, y is limited by half the height (0.5) and z by half the width (1).
        for (const float x : {0.9f, 1.1f, 5.0f, 9.9f, 10.1f}) {
            for (const float y : {-0.51f, -0.49f, 0.0f, 0.2f, 0.49f, 0.51f}) {
                for (const float z : {-1.01f, -0.99f, 0.3f, 0.99f, 1.01f}) {
                    // Width and height apply at a distance of 1, so a perspective volume widens
                    // with x: at x = 5 a y of 0.49 becomes 2.45, still inside the limit of 2.5.
                    const float spread = projection == BFProjectorNode::kPerspective ? x : 1;
                    const BFVector3 point = world.TransformPoint({x, y * spread, z * spread});
                    const BFVector3 local = model.ToLocalPoint(point);
                    const BFVector3 uv = projector.ProjectPoint(local);
                    const bool isSeen = x > 1 && x < 10 && std::abs(y) < 0.5f && std::abs(z) < 1;
                    // Near and far don't matter here: a point in front of or beyond the volume
                    // still has coordinates on the picture.
                    const bool isOnPicture = uv.x >= 0 && uv.x <= 1 && uv.y >= 0 && uv.y <= 1;
                    EXPECT_EQ(isInside(projector.GetPlanes(), point), isSeen) << x << ' ' << y << ' ' << z;
                    EXPECT_EQ(isInside(modelPlanes, local), isSeen) << x << ' ' << y << ' ' << z;
                    EXPECT_EQ(isOnPicture, std::abs(y) < 0.5f && std::abs(z) < 1)
                        << x << ' ' << y << ' ' << z;
                    // Unlike ProjectPoint, the texture matrix takes points in world space, and its
                    // result has to be divided by w.
                    const BFVector4 t = texture.Transform({point.x, point.y, point.z, 1});
                    EXPECT_NEAR(t.x / t.w, uv.x, 1e-4);
                    EXPECT_NEAR(t.y / t.w, uv.y, 1e-4);
                }
            }
        }
    }
}

TEST(BFProjectorNode, SphericalProjectorIsLimitedByItsRadius)
{
    BFProjectorNode ball;
    ball.mProjection = BFProjectorNode::kSpherical;
    // The width is the diameter, so the radius is 2.
    ball.mWidth = ball.mHeight = 4;
    ball.mClips = ball.mFades = true;
    ball.UpdateTransform();
    // The spheres touch at a distance of 2 + 1 = 3; the two checks lie on either side of that.
    EXPECT_FALSE(ball.IsSphereCulled({{2.9f, 0, 0}, 1}));
    EXPECT_TRUE(ball.IsSphereCulled({{3.1f, 0, 0}, 1}));

    ball.PrepareForModel({});
    BFColor colour;
    EXPECT_FALSE(ball.ProjectOnPlane(BFPlane({1, 0, 0}, -1), colour)) << "faces away";
    EXPECT_FALSE(ball.ProjectOnPlane(BFPlane({-1, 0, 0}, 2.1f), colour)) << "too far";
    // This wall faces the ball from half its radius away, which leaves half of the colour.
    ASSERT_TRUE(ball.ProjectOnPlane(BFPlane({-1, 0, 0}, 1), colour));
    EXPECT_EQ(colour.red, 0.5f);
    EXPECT_EQ(ball.ProjectPoint({1, 0, 0}), (BFVector3{0.5f, 0.5f, 0}));
    // A point on the rim lands on the edge of the picture; u grows towards negative y.
    EXPECT_EQ(ball.ProjectPoint({1, -2, 0}).x, 1);
}
