#include "code/simulation/objects/SoftBodyCloth.h"

#include "code/simulation/objects/RotorWashForce.h"
#include "common/code/framework/TestManagers.h"

#include <gtest/gtest.h>

namespace {

constexpr float kGap = 0.35f;

SoftBodyCloth MakeRope() // laid out horizontally
{
    std::vector<BFVector3> points;
    for (int i = 0; i < 10; ++i) {
        points.push_back({kGap * float(i), 0, 5});
    }
    SoftBodyCloth rope;
    const std::size_t length = points.size();
    rope.Build(std::move(points), length);
    rope.AddPin({0, 0, 5});
    return rope;
}

void Step(SoftBodyCloth& cloth, float seconds, const BFVector3& push = {})
{
    for (int i = int(seconds / SoftBodyCloth::kStep); i > 0; --i) {
        cloth.Step(push, {});
    }
}

TEST(SoftBodyCloth, HangsFromItsPinAndLeansInTheWind)
{
    SoftBodyCloth rope = MakeRope();
    EXPECT_TRUE(rope.IsStrand());
    const auto getEnd = [&rope] { return rope.GetPoints()[rope.GetFreeCount() - 1]; };
    Step(rope, 90);
    EXPECT_NEAR(getEnd().x, 0, 0.1f);
    EXPECT_NEAR(getEnd().z, 5 - 9 * kGap, 0.1f);
    Step(rope, 5, {0.5f, 0, 0});
    EXPECT_GT(getEnd().x, 0.1f);
}

TEST(SoftBodyCloth, StaysOutOfASphere)
{
    SoftBodyCloth rope = MakeRope();
    const BFVector3 centre = {1, 0.1f, 5};
    rope.PushOutOfSphere(centre, 0.5f);
    for (std::size_t i = 0; i < rope.GetFreeCount(); ++i) {
        EXPECT_GE(BFVector3::Distance(rope.GetPoints()[i], centre), 0.499f) << i;
    }
}

TEST(SoftBodyCloth, BulletsMeetOnlyItsSurface)
{
    SoftBodyCloth flag; // hangs diagonally in its bounding box
    flag.Build({{0, 0, 1}, {0, 0, 0}, {1, 1, 1}, {1, 1, 0}}, 2);
    const SoftBodyCloth rope = MakeRope();
    struct Case {
        const char* name;
        const SoftBodyCloth& cloth;
        LineSegment way;
        bool isHit;
    };
    for (const Case& c : {Case{"upper half", flag, {{-1, 0.3f, 0.9f}, {2, 0.3f, 0.9f}}, true},
                          {"lower half, from behind", flag, {{2, 0.7f, 0.1f}, {-1, 0.7f, 0.1f}}, true},
                          {"ends in front", flag, {{-1, 0.3f, 0.9f}, {0.2f, 0.3f, 0.9f}}, false},
                          {"empty corner of the box", flag, {{0.4f, -0.2f, 0.5f}, {1.2f, 0.6f, 0.5f}}, false},
                          {"rope", rope, {{1, -1, 5.05f}, {1, 1, 5.05f}}, true},
                          {"below the rope", rope, {{1, -1, 4.8f}, {1, 1, 4.8f}}, false}}) {
        EXPECT_EQ(c.cloth.FindHit(c.way).has_value(), c.isHit) << c.name;
    }
}

TEST(RotorWashForce, BlowsOutwardsWhileRegistered)
{
    const TestManagers managers; // gusts need the clock
    RotorWashForce wash;
    wash.mPosition = {0, 0, 10};
    ForceSource::Force force;
    EXPECT_FALSE(ForceSource::FindForce({2, 0, 1}, force));
    wash.SetRegistered(true);
    ASSERT_TRUE(ForceSource::FindForce({2, 0, 1}, force));
    EXPECT_GT(force.direction.x, 0);
    EXPECT_GT(force.strength, 0);
    EXPECT_FALSE(ForceSource::FindForce({200, 0, 1}, force));
}

} // namespace
