#include "common/code/framework/BFBezierPath.h"

#include <gtest/gtest.h>
#include <numbers>
#include <sstream>

namespace {

BFBezierPath MakePath(std::initializer_list<BFVector3> points)
{
    BFBezierPath path;
    for (const BFVector3& point : points) {
        path.SetPoint(path.mPoints.GetSize(), point);
    }
    return path;
}

// Ten units along x, then a quarter of a circle of radius 10 to the left.
BFBezierPath MakeTurn()
{
    const float pull = 10 * 4 / 3.0f * (std::numbers::sqrt2_v<float> - 1);
    return MakePath({{-10, 0, 0},
                     {-20 / 3.0f, 0, 0},
                     {-10 / 3.0f, 0, 0},
                     {0, 0, 0},
                     {pull, 0, 0},
                     {10, 10 - pull, 0},
                     {10, 10, 0}});
}

} // namespace

TEST(BFBezierPath, PointsAndTangentsFollowTheCurves)
{
    const BFBezierPath path = MakeTurn();
    const float diagonal = 10 * std::numbers::sqrt2_v<float> / 2;
    struct Case {
        float t;
        BFVector3 point, direction;
    };
    const Case kCases[] = {
        {-3, {-10, 0, 0}, {1, 0, 0}}, {0.5f, {-5, 0, 0}, {1, 0, 0}},
        {1, {0, 0, 0}, {1, 0, 0}},    {1.5f, {diagonal, 10 - diagonal, 0}, {diagonal / 10, diagonal / 10, 0}},
        {2, {10, 10, 0}, {0, 1, 0}},  {7, {10, 10, 0}, {0, 1, 0}},
    };
    for (const Case& c : kCases) {
        SCOPED_TRACE(c.t);
        EXPECT_LT(BFVector3::Distance(path.GetPoint(c.t), c.point), 1e-4f);
        EXPECT_LT(BFVector3::Distance(path.GetTangent(c.t).GetNormalized(), c.direction), 1e-4f);
    }
    EXPECT_EQ(path.FindPoint({10, 10, 0}), 6);
    EXPECT_EQ(MakePath({{1, 1, 1}, {2, 2, 2}, {3, 3, 3}, {4, 4, 4}, {5, 5, 5}}).GetPoint(0.5f), BFVector3());
}

TEST(BFBezierPath, MeasuresLengthsWithinThePath)
{
    const BFBezierPath path = MakeTurn();
    const float turn = 5 * std::numbers::pi_v<float>;
    struct Case {
        float t0, t1, length;
    };
    const Case kCases[] = {
        {0.25f, 0.75f, 5},  {0, 1, 10},      {1, 2, turn},    {0.5f, 1.5f, 5 + turn / 2},
        {-2, 9, 10 + turn}, {1.5f, 0.5f, 0}, {2.5f, 2.5f, 0}, {3, 4, 0},
    };
    for (const Case& c : kCases) {
        SCOPED_TRACE(c.t0);
        EXPECT_NEAR(path.GetLengthBetween(c.t0, c.t1), c.length, 0.02f);
    }
    EXPECT_NEAR(path.GetTotalLength(), 10 + turn, 0.02f);
    EXPECT_EQ(BFBezierPath().GetLengthBetween(0, 1), 0);
}

TEST(BFBezierPath, SurvivesSerialisation)
{
    BFBezierPath path = MakeTurn();
    path.mUserValue = 7;
    std::stringstream stream;
    path.WriteBin(stream);
    EXPECT_EQ(stream.str().size(), 4u + 7 * 12 + 4);

    BFBezierPath copy;
    copy.ReadBin(stream);
    EXPECT_EQ(copy.mPoints.Items(), path.mPoints.Items());
    EXPECT_EQ(copy.mUserValue, 7u);
    EXPECT_EQ(copy.GetTotalLength(), path.GetTotalLength());

    path.mPoints[3].y = std::numeric_limits<float>::infinity();
    std::stringstream endless;
    path.WriteBin(endless);
    for (const std::string& damaged : {std::string("\xFF\xFF\xFF\x7F", 4), endless.str()}) {
        std::stringstream in(damaged);
        copy.ReadBin(in);
        EXPECT_TRUE(in.fail());
        EXPECT_EQ(copy.GetTotalLength(), 0);
    }
}
