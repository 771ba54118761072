/*
 * Checks the quaternion conversions against each other and against turns whose result is easy to
 * work out by hand. Rotations are compared through ExpectNear or by the point they produce, since
 * two quaternions of opposite sign stand for the same rotation.
 */
#include "common/code/core/BFQuaternion.h"

#include <gtest/gtest.h>

namespace {

const BFVector3 kPoint = {1, -2, 3};

void ExpectNear(const BFQuaternion& q, const BFQuaternion& expected) // compares rotations: q equals -q
{
    // For unit quaternions the dot product is the cosine of half the turn between them, so this
    // limit allows about 0.009 radians.
    EXPECT_GT(std::abs(q.Dot(expected)), 1 - 1e-5f) << q << " instead of " << expected;
}

TEST(BFQuaternion, AllFormsOfARotationAgree)
{
    // A small turn, and nearly half a turn about each axis, to cover every branch of FromMatrix.
    const std::pair<BFVector3, float> kTurns[] = {
        {{1, 2, 3}, 0.5f}, {{1, 0.1f, 0}, 3.1f}, {{0, 1, 0.1f}, 3.1f}, {{0.1f, 0, 1}, 3.1f}};
    for (const auto& [axis, angle] : kTurns) {
        const BFQuaternion q = BFQuaternion().SetFromAxisAngle(axis, angle);
        EXPECT_LT(BFVector3::Distance(q.ToMatrix3().TransformVector(kPoint), q.Rotate(kPoint)), 1e-4f) << q;
        ExpectNear(BFQuaternion::FromMatrix(q.ToMatrix3()), q);
        EXPECT_LT(BFVector3::Distance(q.Conjugate().Rotate(q.Rotate(kPoint)), kPoint), 1e-4f) << q;
    }
    // ToMatrix3 divides by the squared length, so length 2 still gives the exact identity matrix.
    EXPECT_EQ((BFQuaternion{0, 0, 0, 2}.ToMatrix3().TransformVector(kPoint)), kPoint);
    EXPECT_EQ(BFQuaternion().SetFromAxisAngle({}, 1).w, 1);
}

TEST(BFQuaternion, ProductAppliesTheRightFactorFirst)
{
    const BFQuaternion a = BFQuaternion().SetFromAxisAngle({0, 0, 1}, kBFPi / 2);
    const BFQuaternion b = BFQuaternion().SetFromAxisAngle({1, 0, 0}, kBFPi / 2);
    // b turns y into z, which a leaves alone. In the other order a turns y into -x, which b leaves
    // alone.
    EXPECT_LT(BFVector3::Distance((a * b).Rotate({0, 1, 0}), {0, 0, 1}), 1e-5f);
    EXPECT_LT(BFVector3::Distance((b * a).Rotate({0, 1, 0}), {-1, 0, 0}), 1e-5f);
}

TEST(BFQuaternion, TurnsOneDirectionIntoAnother)
{
    // The pairs include equal vectors, where the cross product is zero, and opposite ones, which
    // need the special case for half a turn.
    const BFVector3 kDirections[] = {{1, 0, 0},  {-1, 0, 0}, {0, 1, 0},
                                     {0, -1, 0}, {0, 0, 1},  {0.6f, 0, -0.8f}};
    for (const BFVector3& from : kDirections) {
        for (const BFVector3& to : kDirections) {
            const BFVector3 turned = BFQuaternion().SetFromTwoVectors(from, to).Rotate(from);
            EXPECT_LT(BFVector3::Distance(turned, to), 1e-5f) << from << " to " << to;
        }
    }
    ExpectNear(BFQuaternion().SetFromTwoVectors({1, 0, 0}, {-1, 0, 0}), {0, -1, 0, 0});
}

TEST(BFQuaternion, SlerpTakesTheShortWayAtConstantSpeed)
{
    const BFQuaternion a;
    const BFQuaternion b = BFQuaternion().SetFromAxisAngle({0, 0, 1}, 2);
    for (const float t : {0.0f, 0.25f, 0.5f, 0.75f, 1.0f}) {
        // AngleBetween returns half the turn, hence the factor 2. The whole turn is 2 radians, so
        // at constant speed it has reached 2 * t.
        EXPECT_NEAR(2 * BFQuaternion::AngleBetween(a, BFQuaternion::Slerp(a, b, t)), 2 * t, 0.01f) << t;
    }
    ExpectNear(BFQuaternion::Slerp(a, {-b.x, -b.y, -b.z, -b.w}, 1), b);
}

TEST(BFQuaternion, EulerAnglesMatchSingleAxisTurns)
{
    const std::pair<BFVector3, BFVector3> kCases[] = {
        {{0, 0, 1}, {1, 0, 0}}, {{0, 1, 0}, {0, 1, 0}}, {{1, 0, 0}, {0, 0, 1}}};
    for (const auto& [axis, angles] : kCases) {
        const BFVector3 read = BFQuaternion().SetFromAxisAngle(axis, 1).ToEulerAngles();
        EXPECT_LT(BFVector3::Distance(read, angles), 1e-5f) << axis << read;
    }
    // Looking straight along the up axis is the gimbal lock case. The tolerance is wider because a
    // rounding error of 1e-7 under the square root grows to about 3e-4 in the cosine.
    const BFVector3 straight = BFQuaternion().SetFromAxisAngle({0, 1, 0}, kBFPi / 2).ToEulerAngles();
    EXPECT_NEAR(straight.y, kBFPi / 2, 1e-3f);
}

} // namespace
