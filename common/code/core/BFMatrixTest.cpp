#include "common/code/core/BFMatrix.h"
#include "common/code/core/BFMatrix43.h"

#include <gtest/gtest.h>

namespace {

const BFVector3 kPoint = {1, -2, 3};
const BFMatrix43 kPlaced = {{{0, 2, 0}, {-3, 0, 0}, {1, 0, 1}}, {5, 6, 7}};

BFMatrix Widen(const BFMatrix43& m)
{
    const auto row = [](const BFVector3& v, float w) { return BFVector4{v.x, v.y, v.z, w}; };
    return {row(m.rotation.r0, 0), row(m.rotation.r1, 0), row(m.rotation.r2, 0), row(m.translation, 1)};
}

TEST(BFMatrix, PointsAreRowsAndTheLeftFactorAppliesFirst)
{
    const BFMatrix43 up = {.translation = {0, 0, 1}};
    EXPECT_EQ(kPlaced.TransformPoint({1, 0, 0}), (BFVector3{5, 8, 7}));
    EXPECT_EQ((kPlaced * up).TransformPoint(kPoint), kPlaced.TransformPoint(kPoint) + up.translation);
    EXPECT_EQ((up * kPlaced).TransformPoint(kPoint), kPlaced.TransformPoint(kPoint + up.translation));

    BFMatrix43 twice = kPlaced;
    twice *= twice;
    EXPECT_EQ(twice.TransformPoint(kPoint), kPlaced.TransformPoint(kPlaced.TransformPoint(kPoint)));

    const BFMatrix placed = Widen(kPlaced);
    const BFMatrix wideUp = BFMatrix::FromTranslation({0, 0, 1});
    EXPECT_EQ((placed * wideUp).TransformPoint(kPoint), (kPlaced * up).TransformPoint(kPoint));
    EXPECT_EQ(placed.TransformVector(kPoint), BFMatrix3::FromMatrix4(placed).TransformVector(kPoint));
}

TEST(BFMatrix, InverseUndoesTheTransform)
{
    EXPECT_EQ(kPlaced.Invert().TransformPoint(kPlaced.TransformPoint(kPoint)), kPoint);
    EXPECT_EQ(BFMatrix::FromTranslation(kPoint).Invert().TransformPoint({}), -kPoint);

    const BFMatrix general = {{1, 2, 0, 1}, {0, 3, 1, -1}, {2, 0, 1, 4}, {1, 1, -2, 2}};
    const BFVector4 v = general.Invert().Transform(general.Transform({1, 2, 3, 4}));
    EXPECT_EQ(v.XYZ(), (BFVector3{1, 2, 3}));
    EXPECT_NEAR(v.w, 4, 1e-5f);
}

TEST(BFMatrix, SingularMatricesInvertToZero)
{
    const BFMatrix3 flat = BFMatrix3::FromScale({1e-7f, 1, 1});
    EXPECT_EQ(flat.Invert().TransformVector(kPoint), BFVector3());
    EXPECT_EQ((BFMatrix43{flat, kPoint}.Invert().TransformPoint(kPoint)), BFVector3());
    const BFVector4 v = Widen({flat, kPoint}).Invert().Transform({1, 1, 1, 1});
    EXPECT_EQ(v.x + v.y + v.z + v.w, 0);
}

TEST(BFMatrix43, ScaleIsMeasuredAndRemoved)
{
    BFMatrix43 m = {BFQuaternion().SetFromAxisAngle({0, 0, 1}, 1).ToMatrix3(), {1, 1, 1}};
    m.Scale({2, 3, 0});
    EXPECT_LT(BFVector3::Distance(m.GetScale(), {2, 3, 0}), 1e-4f);
    m.RemoveScale();
    EXPECT_LT(BFVector3::Distance(m.GetScale(), {1, 1, 0}), 1e-4f);
    EXPECT_LT(BFVector3::Distance(m.translation, {1, 1, 0}), 1e-4f);
}

} // namespace
