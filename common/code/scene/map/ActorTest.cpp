/*
 * Checks that a shared node is drawn at the actor's place but left where it was, and that deleting
 * an actor fills its slot and detaches it from a portal.
 */
#include "common/code/scene/map/BFMapScene.h"
#include "common/code/scene/view/TestRenderer.h"

#include <gtest/gtest.h>

namespace {

TEST(Actor, DrawsASharedNodeAtItsOwnPosition)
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
    // The leaf's x of 1 is scaled by 2 and then moved by 10; the other order would give 22.
    EXPECT_EQ(log[0].position, (BFVector3{12, 0, 0}));
    EXPECT_EQ(actor.GetBoundingSphere().center, (BFVector3{12, 0, 0}));
    EXPECT_EQ(actor.GetBoundingSphere().radius, 2);
    // Drawing has to restore the node for its other users.
    EXPECT_EQ(actor.mNode->GetWorld().position, (BFVector3{1, 0, 0}));
}

TEST(BFMapScene, ReplacesADeletedActorWithTheLastOne)
{
    BFMapScene scene;
    Actor* actors[] = {&scene.CreateActor(), &scene.CreateActor(), &scene.CreateActor()};
    BFPortal& portal = scene.CreatePortal();
    portal.AddAttachedActor(*actors[1]);
    scene.DeleteActor(*actors[1]);
    EXPECT_TRUE(portal.GetAttachedActors().empty());
    ASSERT_EQ(scene.GetActors().size(), 2u);
    EXPECT_EQ(scene.GetActors()[1].get(), actors[2]);
    // An actor that isn't in the scene must leave the list alone.
    scene.DeleteActor(Actor());
    EXPECT_EQ(scene.GetActors().size(), 2u);
}

} // namespace
