#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFIntersect.h"
#include "common/code/scene/view/TestRenderer.h"

#include <cstring>
#include <gtest/gtest.h>
#include <sstream>

TEST(BFXformObject, WorldTransformIncludesTheParent)
{
    BFXformObject parent, child;
    parent.SetLocal({{0, 0, 5}, BFQuaternion().SetFromAxisAngle({0, 0, 1}, kBFPi / 2).ToMatrix3(), 2});
    parent.UpdateTransform();
    child.SetParent(&parent);
    child.SetPosition({1, 0, 0});
    child.SetLocalSphere({{0, 1, 0}, 1.5f});
    EXPECT_TRUE(child.IsTransformChanged());
    child.UpdateTransform();

    EXPECT_FALSE(child.IsTransformChanged());
    EXPECT_EQ(child.GetWorld().position, (BFVector3{0, 2, 5}));
    EXPECT_EQ(child.GetWorldMatrix().TransformPoint({1, 0, 0}), (BFVector3{0, 4, 5}));
    EXPECT_EQ(child.GetWorld().ToLocalPoint({0, 4, 5}), (BFVector3{1, 0, 0}));
    EXPECT_EQ(child.GetWorldSphere().center, (BFVector3{-2, 2, 5}));
    EXPECT_FLOAT_EQ(child.GetWorldSphere().radius, 3);
}

TEST(BFXformObject, DetachesFollowersOnDestruction)
{
    struct Follower : BFAccumulatedObject {
        void DetachFromNode(BFXformObject& node) override
        {
            node.RemoveAccumulatedObject(*this);
            isFree = true;
        }
        bool isFree = false;
    };
    Follower followers[3];
    {
        BFXformObject node;
        for (Follower& follower : followers) {
            node.AddAccumulatedObject(follower);
        }
    }
    EXPECT_TRUE(followers[0].isFree && followers[1].isFree && followers[2].isFree);
}

TEST(BFXformObject, SurvivesABinaryRoundTrip)
{
    TestRenderer renderer;
    BFXformObject node;
    node.SetMaterial(renderer.mMaterials[2].Get());
    node.SetOrientation(BFQuaternion().SetFromAxisAngle({0, 0, 1}, kBFPi / 2));
    node.SetDrawGroup(17, false);
    node.UpdateTransform();
    std::stringstream file;
    ASSERT_TRUE(node.WriteBinary(file));
    const std::string bytes = file.str();
    EXPECT_EQ(bytes.substr(0, 30), std::string("\7\0\0\0version\2\0\0\0\7\0\0\0version\25\0\0\0", 30));
    // The rotation follows flags, material, spheres, transform word and position. It is stored transposed.
    float firstRow[3];
    std::memcpy(firstRow, &bytes[30 + 4 + 2 + 32 + 4 + 12], sizeof(firstRow));
    EXPECT_NEAR(firstRow[1], -1, 1e-5);

    BFXformObject copy;
    ASSERT_TRUE(copy.ReadBinary(file));
    EXPECT_EQ(copy.GetMaterial(), node.GetMaterial());
    EXPECT_EQ(copy.GetDrawGroup(), 1u);
    copy.UpdateTransform();
    EXPECT_EQ(copy.GetWorldMatrix().TransformPoint({1, 0, 0}), (BFVector3{0, 1, 0}));
}

TEST(BFSceneNode, RaysHitItsBounds)
{
    const struct {
        const char* name;
        BFRay ray;
        bool hits;
    } kCases[] = {
        {"towards it", {{-5, 0, 0}, {2, 0, 0}}, true},
        {"away from it", {{-5, 0, 0}, {-1, 0, 0}}, false},
        {"past it", {{-5, 1.1f, 0}, {1, 0, 0}}, false},
        {"from inside", {{0.5f, 0, 0}, {1, 0, 0}}, true},
    };
    BFSceneNode node;
    node.SetWorldSphere({{}, 1});
    for (const auto& c : kCases) {
        EXPECT_EQ(node.RayHitsBounds(c.ray), c.hits) << c.name;
    }
}
