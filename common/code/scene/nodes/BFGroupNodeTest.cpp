/*
 * Builds small trees and checks how groups draw, enclose, pick, own, store, copy and search their
 * nodes, and how some derived groups choose a level, turn to the camera or record that they were
 * drawn. Each leaf logs its drawing in the fixture's mLog, and the fixture's Draw turns that log
 * into a list of leaves in drawing order. Tests that move nodes call UpdateTransform before they
 * draw, so that world positions and bounds are up to date.
 */
#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFIntersect.h"
#include "common/code/scene/geometry/BFPolygonalModel.h"
#include "common/code/scene/nodes/BFDrawMarkGroupNode.h"
#include "common/code/scene/nodes/BFLightNode.h"
#include "common/code/scene/nodes/BFLodGroupNode.h"
#include "common/code/scene/nodes/BFOrientedGroupNode.h"
#include "common/code/scene/nodes/BFRayPick.h"
#include "common/code/scene/particles/BFParticleEmitter.h"
#include "common/code/scene/view/TestRenderer.h"

#include <gmock/gmock.h>
#include <sstream>

namespace {

using testing::ElementsAre;

// Take adopts the reference that a new object starts with instead of adding one, so the count is 1
// here. OwnsItsChildren depends on this.
template <class T, class... Args> BFRef<T> Make(Args&&... args)
{
    return BFRef<T>::Take(new T(std::forward<Args>(args)...));
}

class BFGroupNodeTest : public testing::Test {
protected:
    // With the eye at its default place and a field of view of 90 degrees, the view at distance x
    // is 2x wide. Leaves at x = 50 near the axis are therefore visible, while those at x = -50 lie
    // behind the eye.
    BFGroupNodeTest()
    {
        mCamera.mFieldOfView = kBFPi / 2; // along x
        mCamera.mNear = 1;
        mCamera.mFar = 1000;
        mCamera.UpdateMatrices();
    }

    BFRef<TestLeaf> AddLeaf(BFGroupNode& group, const BFVector3& position)
    {
        auto leaf = Make<TestLeaf>(mLog, position);
        group.AddChild(leaf);
        return leaf;
    }

    std::vector<const TestLeaf*> Draw(BFGroupNode& root)
    {
        mLog.clear();
        root.Draw(mCamera, 0);
        // Drawing must leave the camera and renderer as it found them: all six planes active, no
        // lights and no fade. A group that fails to restore one of them would affect whatever is
        // drawn after it.
        EXPECT_EQ(mCamera.GetActivePlanes(), 0x3F);
        EXPECT_TRUE(mCamera.GetLights().empty());
        EXPECT_EQ(mRenderer.GetDrawFade(), 1);
        std::vector<const TestLeaf*> leaves;
        for (const TestLeaf::Drawing& drawing : mLog) {
            leaves.push_back(drawing.leaf);
        }
        return leaves;
    }

    TestRenderer mRenderer;
    BFCamera mCamera;
    // Leaves write here whenever they are drawn, so it must outlive them. The trees are locals of
    // the tests and are gone before the fixture is.
    std::vector<TestLeaf::Drawing> mLog;
};

} // namespace

TEST_F(BFGroupNodeTest, DrawsVisibleChildren)
{
    const auto root = Make<BFGroupNode>(), ahead = Make<BFGroupNode>(), behind = Make<BFGroupNode>();
    root->AddChild(ahead);
    root->AddChild(behind);
    const auto seen = AddLeaf(*ahead, {50, 0, 0});
    const auto unseen = AddLeaf(*behind, {-50, 0, 0});
    BFLightNode light;
    ahead->AddPassEntry(light, 0);
    // Opacities multiply on the way down, so the leaf is drawn with 0.5 * 0.5 = 0.25.
    ahead->SetOpacity(0.5f);
    root->SetOpacity(0.5f);
    root->UpdateTransform();

    EXPECT_THAT(Draw(*root), ElementsAre(seen.Get()));
    EXPECT_EQ(mLog[0].fade, 0.25f);
    EXPECT_EQ(mLog[0].lights, 1u);
    EXPECT_EQ(mLog[0].planes, 0); // its group is entirely inside, so nothing below is tested again

    unseen->SetPosition({20, 0, 0}); // the bounds of the groups above grow
    unseen->UpdateTransform();
    EXPECT_THAT(Draw(*root), ElementsAre(seen.Get(), unseen.Get()));
    behind->SetHidden(true);
    EXPECT_THAT(Draw(*root), ElementsAre(seen.Get()));
    // Without culling, even a leaf behind the eye is drawn. The other group stays hidden, which
    // shows that hiding doesn't depend on culling.
    mCamera.mCulling = false;
    seen->SetPosition({-20, 0, 0});
    seen->UpdateTransform();
    EXPECT_THAT(Draw(*root), ElementsAre(seen.Get()));
}

TEST_F(BFGroupNodeTest, DrawsSharedNodeInEveryGroup)
{
    const auto root = Make<BFGroupNode>(), left = Make<BFGroupNode>(), right = Make<BFGroupNode>();
    root->AddChild(left);
    root->AddChild(right);
    const auto shared = Make<TestLeaf>(mLog);
    // The leaf is one object with two parents. It has to take its place from the group that is
    // being drawn, so the same leaf is logged at two positions.
    shared->SetShared(true);
    left->AddChild(shared);
    right->AddChild(shared);
    left->SetPosition({50, 5, 0});
    right->SetPosition({50, -5, 0});
    root->UpdateTransform();
    Draw(*root);
    ASSERT_EQ(mLog.size(), 2u);
    EXPECT_EQ(mLog[0].position, (BFVector3{50, 5, 0}));
    EXPECT_EQ(mLog[1].position, (BFVector3{50, -5, 0}));
    // The leaf's radius is 1, so the two placements reach from y = -6 to y = 6.
    EXPECT_FLOAT_EQ(root->GetWorldSphere().radius, 6);
}

TEST_F(BFGroupNodeTest, SphereEnclosesChildren)
{
    // Children are given in the group's frame and the result in the world, with the group at x =
    // 1. In the case "apart", the children lie at 1 and 5 with radii 1 and 3 and span 0 to 8,
    // hence centre 4 and radius 4. An empty group gets a sphere of radius 0 at its own position.
    const struct {
        const char* name;
        std::vector<BFSphere> children;
        BFSphere sphere;
    } kCases[] = {
        {"empty", {}, {{1, 0, 0}, 0}},
        {"apart", {{{0, 0, 0}, 1}, {{4, 0, 0}, 3}}, {{4, 0, 0}, 4}},
        {"the second holds the first", {{{0, 0, 0}, 1}, {{1, 0, 0}, 3}}, {{2, 0, 0}, 3}},
        {"the first holds the second", {{{0, 0, 0}, 5}, {{1, 0, 0}, 3}}, {{1, 0, 0}, 5}},
    };
    for (const auto& c : kCases) {
        SCOPED_TRACE(c.name);
        BFGroupNode group;
        group.SetPosition({1, 0, 0});
        for (const BFSphere& sphere : c.children) {
            group.AddChild(Make<TestLeaf>(mLog, sphere.center, sphere.radius));
        }
        group.AddChild(Make<BFLightNode>()); // has no size
        group.UpdateTransform();
        EXPECT_EQ(group.GetWorldSphere().center, c.sphere.center);
        EXPECT_NEAR(group.GetWorldSphere().radius, c.sphere.radius, 1e-5);
    }
}

TEST_F(BFGroupNodeTest, OwnsItsChildren)
{
    const auto leaf = Make<TestLeaf>(mLog);
    {
        BFGroupNode group;
        // The second call must not store the leaf again, or removing it once would leave an entry
        // behind.
        group.AddChild(leaf);
        group.AddChild(leaf);
        EXPECT_EQ(group.GetChildren().size(), 1u);
        EXPECT_EQ(leaf->GetParent(), &group);
        EXPECT_EQ(group.RemoveChild(*leaf), BFRef<BFXformObject>(leaf));
        EXPECT_FALSE(group.RemoveChild(*leaf));
        EXPECT_EQ(leaf->GetParent(), nullptr);
        // Put back so that the destructor has a child to release at the end of this block. The
        // leaf survives through the test's own reference, and its parent pointer must be reset.
        group.AddChild(leaf);
    }
    EXPECT_EQ(leaf->GetParent(), nullptr);
    EXPECT_EQ(leaf->GetRefCount(), 1u);
}

TEST_F(BFGroupNodeTest, IsHitByRays)
{
    const auto root = Make<BFGroupNode>(), hit = Make<BFGroupNode>(), missed = Make<BFGroupNode>();
    // Added first, so that a wrong hit on it would take the place in the list where the other
    // group is expected.
    root->AddChild(missed);
    root->AddChild(hit);
    AddLeaf(*hit, {50, 0, 0});
    AddLeaf(*missed, {50, 9, 0});
    root->UpdateTransform();
    const BFRay ray = {{}, {1, 0, 0}};
    BFRayPick pick;
    // The ray passes 9 units from the leaf at y = 9, whose radius is 1. The bounds of the root and
    // of the group ahead are recorded, yet the call returns false, because by default a hit on
    // bounds doesn't end the search.
    EXPECT_FALSE(root->IntersectRay(ray, pick));
    ASSERT_EQ(pick.hits.size(), 2u);
    EXPECT_EQ(pick.hits[1].node, hit.Get());
    // Now the root's bounds alone are enough, so the search ends before the children and leaves a
    // single hit.
    pick = {.boundsEndSearch = true, .stopAfterFirst = true};
    EXPECT_TRUE(root->IntersectRay(ray, pick));
    EXPECT_EQ(pick.hits.size(), 1u);
}

TEST_F(BFGroupNodeTest, ShowsNodesOfTheLightState)
{
    const struct {
        const char* text;
        bool hidden[2];
    } kCases[] = {{"", {false, false}}, {"x hidelb1", {true, false}}, {"hidelb2", {false, true}}};
    for (const auto& c : kCases) {
        std::stringstream file;
        BFString(c.text).WriteBin(file);
        // Nine values for a quarter turn about z scaled by 3, then the translation. The point (1,
        // 0, 0) turns and grows to (0, 3, 0), and adding (7, 8, 9) gives (7, 11, 9).
        WriteBytes(file, std::array<float, 12>{0, 3, 0, -3, 0, 0, 0, 0, 3, 7, 8, 9});
        BFGroupNode group;
        ASSERT_TRUE(group.LoadPOB(file, 6, 1));
        EXPECT_EQ(group.GetLocal().TransformPoint({1, 0, 0}), (BFVector3{7, 11, 9}));
        // Both states are applied to the same group in turn, so a group hidden in state 0 must
        // also be shown again in state 1.
        for (const std::uint32_t mode : {0u, 1u}) {
            group.ApplyVisibilityMode(mode);
            EXPECT_EQ(group.IsHidden(), c.hidden[mode]) << c.text << mode;
        }
    }
}

TEST_F(BFGroupNodeTest, SurvivesABinaryRoundTrip)
{
    const auto root = Make<BFGroupNode>();
    const auto lod = Make<BFLodGroupNode>();
    lod->SetLevels({{0, 0.5f}, {0.5f, 1}});
    lod->SetName("not in the file");
    root->AddChild(lod);
    lod->AddChild(Make<BFOrientedGroupNode>());
    lod->AddChild(Make<BFGroupNode>());
    root->SetAttachedNode(Make<BFGroupNode>());
    root->GetAttachedNode()->SetAttachedNode(Make<BFGroupNode>());
    root->SetPosition({1, 2, 3});
    std::stringstream file;
    ASSERT_TRUE(root->WriteBinary(file));
    const std::string bytes = file.str();

    BFGroupNode copy;
    ASSERT_TRUE(copy.ReadBinary(file));
    EXPECT_EQ(copy.GetLocal().position, (BFVector3{1, 2, 3}));
    ASSERT_EQ(copy.GetChildren().size(), 1u);
    EXPECT_EQ(copy.GetChildren()[0]->GetNodeType(), kLodGroupNode);
    EXPECT_EQ(copy.GetChildren()[0]->AsGroup()->GetChildren()[0]->GetNodeType(), kOrientedGroupNode);
    ASSERT_TRUE(copy.GetAttachedNode() && copy.GetAttachedNode()->GetAttachedNode());
    // Writing the copy again and comparing the bytes covers all stored fields, including those
    // that the checks above don't read.
    std::stringstream again;
    ASSERT_TRUE(copy.WriteBinary(again));
    EXPECT_EQ(again.str(), bytes);

    for (std::size_t length = 0; length < bytes.size(); ++length) { // truncated anywhere
        std::istringstream part(bytes.substr(0, length));
        EXPECT_FALSE(BFGroupNode().ReadBinary(part)) << length;
    }
    // A light is not a kind that can be stored, so the write must report failure instead of
    // leaving it out.
    root->AddChild(Make<BFLightNode>());
    EXPECT_FALSE(root->WriteBinary(again));
}

TEST_F(BFGroupNodeTest, RejectsEndlesslyNestedFiles)
{
    std::ostringstream group;
    BFGroupNode().WriteBinary(group);
    // An empty group ends with four bytes for the child count and one for the attached node. These
    // are replaced by a count of 1 and the type of that child, so each level is followed directly
    // by the fields of the next. The explicit length 8 is needed because the string contains zero
    // bytes.
    std::string level = group.str().substr(0, group.str().size() - 5); // up to the number of children
    level += std::string("\1\0\0\0\5\0\0\0", 8);
    std::string bytes;
    // Far more than the 1000 levels allowed. The read must stop with false instead of using up the
    // stack.
    for (int i = 0; i < 20000; ++i) {
        bytes += level;
    }
    std::istringstream file(bytes);
    EXPECT_FALSE(BFGroupNode().ReadBinary(file));
}

TEST_F(BFGroupNodeTest, CopiesTheTree)
{
    const auto root = Make<BFGroupNode>();
    root->SetName("root");
    root->SetPosition({5, 0, 0});
    AddLeaf(*root, {1, 0, 0});
    const auto shared = AddLeaf(*root, {});
    shared->SetShared(true);
    root->AddChild(Make<BFLightNode>());
    root->AddChild(Make<BFDrawMarkGroupNode>());
    root->AddChild(Make<BFOrientedGroupNode>());
    const BFRef<BFGroupNode> copy = root->Clone();
    EXPECT_EQ(copy->GetName(), "root");
    // Of the five children, the light and the draw mark group are not copied.
    ASSERT_EQ(copy->GetChildren().size(), 3u);
    EXPECT_NE(copy->GetChildren()[0], root->GetChildren()[0]);
    // The root's 5 plus the leaf's 1. No update is called here, so this also checks that Clone
    // refreshes the new tree.
    EXPECT_EQ(copy->GetChildren()[0]->GetWorld().position, (BFVector3{6, 0, 0}));
    // A shared child is the same object in both trees, not a second one.
    EXPECT_EQ(copy->GetChildren()[1], root->GetChildren()[1]);
    EXPECT_EQ(copy->GetChildren()[2]->GetNodeType(), kOrientedGroupNode);
}

TEST_F(BFGroupNodeTest, FindsGroupsByName)
{
    const auto root = Make<BFGroupNode>(), a = Make<BFGroupNode>(), b = Make<BFGroupNode>(),
               c = Make<BFGroupNode>();
    root->AddChild(a);
    a->AddChild(b);
    root->AddChild(c);
    a->SetName("Turret");
    b->SetName("Muzzle_01");
    c->SetName("muzzle_02");
    // Both muzzle groups match if case is ignored. The one inside the turret wins, because the
    // turret's subtree is searched before the next sibling.
    EXPECT_EQ(root->FindGroupByPrefix("muzzle"), b.Get());
    EXPECT_EQ(root->FindGroupContaining("zle_02"), c.Get());
    EXPECT_EQ(root->FindGroupByPrefix("barrel"), nullptr);
    EXPECT_EQ(root->FindBySerial(b->GetSerial()), b.Get());
    std::vector<BFGroupNode*> named;
    root->CollectGroupsNamed("muzzle_02", named, true);
    EXPECT_THAT(named, ElementsAre(c.Get()));
}

TEST_F(BFGroupNodeTest, FindsModelsAndEmitters)
{
    const auto root = Make<BFGroupNode>(), group = Make<BFGroupNode>(), damaged = Make<BFGroupNode>();
    const auto emitter = Make<BFParticleEmitter>();
    const auto whole = Make<BFPolygonalModel>(), broken = Make<BFPolygonalModel>();
    whole->BuildCube(1);
    whole->GetHelperPoints() = {{.name = "muzzle", .position = {1, 2, 3}}};
    root->AddChild(group);
    group->AddChild(whole);
    group->AddChild(emitter);
    group->SetAttachedNode(damaged);
    damaged->AddChild(broken);

    EXPECT_EQ(root->FindFirstEmitter(false), nullptr);
    EXPECT_EQ(root->FindFirstEmitter(true), emitter.Get());
    std::vector<BFModelNode*> models;
    root->CollectModels(models, true, false);
    EXPECT_THAT(models, ElementsAre(whole.Get()));
    // CollectModels appends, so the first result has to be removed. The second call also finds the
    // broken model, after the whole one.
    models.clear();
    root->CollectModels(models, true, true);
    EXPECT_THAT(models, ElementsAre(whole.Get(), broken.Get()));
    BFVector3 position;
    EXPECT_TRUE(root->GetHelperPointPosition("Muzzle", position));
    EXPECT_EQ(position, BFVector3(1, 2, 3));
    EXPECT_TRUE(root->ContainsSerial(whole->GetSubMesh(0)->GetSerial()));
    // The emitter has a serial too, but only groups and parts of models are looked up.
    EXPECT_FALSE(root->ContainsSerial(emitter->GetSerial()));
    EXPECT_FALSE(root->HasDrawClassThree());
    root->SetModelsDrawClass(3);
    EXPECT_TRUE(root->HasDrawClassThree());
    EXPECT_THAT(root->DetachAllChildren(), ElementsAre(BFRef<BFXformObject>(group)));
    EXPECT_EQ(group->GetParent(), nullptr);
}

TEST_F(BFGroupNodeTest, ChoosesALevelOfDetail)
{
    const auto lod = Make<BFLodGroupNode>();
    lod->SetLevels({{0, 0.8f}, {0.8f, 0.95f}, {0.95f, 1}});
    const std::vector<BFRef<TestLeaf>> leaves = {AddLeaf(*lod, {}), AddLeaf(*lod, {}), AddLeaf(*lod, {})};
    // The view is twice as wide as it is distant, so a radius of 1 covers 1 / (2 * distance) of it.
    for (const auto& [distance, level] : {std::pair(2.0f, 0), {5.0f, 1}, {50.0f, 2}, {0.4f, 0}}) {
        // The distances 2, 5, 50 and 0.4 give a coverage of 0.25, 0.1, 0.01 and 1.25. Subtracted
        // from 1, these are 0.75, 0.9, 0.99 and -0.25, which fit levels 0, 1 and 2 and, below the
        // first range, level 0 again. The leaves share one position, so just the level decides
        // which is drawn.
        lod->SetPosition({distance, 0, 0});
        lod->UpdateTransform();
        EXPECT_THAT(Draw(*lod), ElementsAre(leaves[std::size_t(level)].Get())) << distance;
    }
}

TEST_F(BFGroupNodeTest, TurnsTowardsTheCamera)
{
    // The eye lies at equal distances along y and z from the group. Facing it directly splits the
    // child's unit offset into sqrt(0.5) on both axes, while the upright mode drops the z part and
    // leaves (0, 1, 0).
    const struct {
        const char* name;
        BFOrientedGroupNode::Mode mode;
        BFVector3 place; // where a child at (1, 0, 0) ends up, with the camera at (0, 10, 10)
    } kCases[] = {
        {"to the eye", BFOrientedGroupNode::kFacesEye, {0, std::sqrt(0.5f), std::sqrt(0.5f)}},
        {"upright", BFOrientedGroupNode::kStaysUpright, {0, 1, 0}},
        {"with the camera", BFOrientedGroupNode::kFollowsCamera, {0, 1, 0}},
        {"not at all", BFOrientedGroupNode::Mode(3), {1, 0, 0}},
    };
    // The group stays at the origin, outside the view of the moved camera, and would otherwise be
    // culled.
    mCamera.mCulling = false;
    mCamera.mEye = {0, 10, 10}; // looks along x, with y up
    mCamera.UpdateMatrices();
    for (const auto& c : kCases) {
        BFOrientedGroupNode group;
        group.SetMode(c.mode);
        AddLeaf(group, {1, 0, 0});
        group.UpdateTransform();
        Draw(group);
        ASSERT_EQ(mLog.size(), 1u);
        // This mode is compared with the camera's own side vector, and exactly, so the place in
        // the table isn't used for it.
        if (c.mode == BFOrientedGroupNode::kFollowsCamera) {
            EXPECT_EQ(mLog[0].position, -mCamera.GetView().side) << c.name;
        } else {
            EXPECT_NEAR(BFVector3::Distance(mLog[0].position, c.place), 0, 1e-5) << c.name;
        }
    }
}

TEST_F(BFGroupNodeTest, DrawMarkGroupReportsWhetherItWasDrawn)
{
    BFDrawMarkGroupNode group;
    AddLeaf(group, {-50, 0, 0});
    group.UpdateTransform();
    Draw(group);
    EXPECT_FALSE(group.WasDrawn());
    // Moves the leaf from x = -50 to x = 50, into view. The same group is used for both draws, so
    // its answer has to change from one to the next.
    group.SetPosition({100, 0, 0});
    group.UpdateTransform();
    Draw(group);
    EXPECT_TRUE(group.WasDrawn());
}
