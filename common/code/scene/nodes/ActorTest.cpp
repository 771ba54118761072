#include "common/code/scene/map/BFMapScene.h"
#include "common/code/scene/view/TestRenderer.h"

#include <gtest/gtest.h>

namespace {

TEST(Actor, DrawsASharedNodeInItsOwnPlace)
{
    TestRenderer renderer;
    std::vector<TestLeaf::Drawing> log;
    Actor actor;
    actor.mNode = BFRef<TestLeaf>::Take(new TestLeaf(log, {1, 0, 0}));
    actor.mNode->UpdateTransform();
    actor.mKind = Actor::Kind::SharedNode;
    actor.mPosition = {10, 0, 0};
    actor.mScale = 2;
    BFCamera camera;
    actor.Draw(camera);
    ASSERT_EQ(log.size(), 1u);
    EXPECT_EQ(log[0].position, (BFVector3{12, 0, 0}));
    EXPECT_EQ(actor.GetBoundingSphere().center, (BFVector3{12, 0, 0}));
    EXPECT_EQ(actor.GetBoundingSphere().radius, 2);
    EXPECT_EQ(actor.mNode->GetWorld().position, (BFVector3{1, 0, 0}));
}

TEST(BFPortal, KnowsItsOpeningInEitherOrderOfTheCorners)
{
    const std::array<BFVector3, 4> corners = {{{0, 0, 0}, {0, 0, 2}, {0, 4, 2}, {0, 4, 0}}};
    const std::array<BFVector3, 4> reversed = {corners[3], corners[2], corners[1], corners[0]};
    const struct {
        BFVector3 point, nearest;
        bool touches; // with radius 1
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

TEST(BFMapScene, FillsTheGapOfADeletedActorWithTheLast)
{
    BFMapScene scene;
    Actor* actors[] = {&scene.CreateActor(), &scene.CreateActor(), &scene.CreateActor()};
    BFPortal& portal = scene.CreatePortal();
    portal.AddAttachedActor(*actors[1]);
    scene.DeleteActor(*actors[1]);
    EXPECT_TRUE(portal.GetAttachedActors().empty());
    ASSERT_EQ(scene.GetActors().size(), 2u);
    EXPECT_EQ(scene.GetActors()[1].get(), actors[2]);
    scene.DeleteActor(Actor());
    EXPECT_EQ(scene.GetActors().size(), 2u);
}

} // namespace
