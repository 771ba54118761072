#include "common/code/simcore/BFSimScene.h"
#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/core/records/TestLog.h"
#include "common/code/scene/map/BFMapScene.h"
#include "common/code/scene/map/SceneFunctions.h"
#include "common/code/simcore/BFSimEntity.h"
#include "common/code/simcore/BFSimMAPLoader.h"
#include "common/code/simcore/CollisionShapes.h"
#include "platform/os/System.h"

#include <gmock/gmock.h>

#include <sstream>

namespace {

using testing::Contains;
using testing::HasSubstr;
using testing::Not;

// The yard of the sample mission: an open yard, a hall east of it and a store beside the hall.
class BFSimSceneTest : public testing::Test {
protected:
    BFSimSceneTest()
    {
        EXPECT_TRUE(mLoader.LoadMap(mPath));
        GetScene().Build(mLoader, mPath);
    }
    ~BFSimSceneTest() override
    {
        Clear();
        BFQOBLoader::SetCollisionReader({});
    }
    static void Clear()
    {
        BFSimScene::DestroyInstance();
        BFMapScene::Destroy();
    }
    static BFSimScene& GetScene() { return *BFSimScene::Get(); }

    TestLog mLog;
    const BFString mPath = GetProgramFolder() + "data/map/yard.map";
    BFSimMAPLoader mLoader;
};

TEST_F(BFSimSceneTest, FindsFloorsAndWalls)
{
    struct Case {
        BFVector3 point;
        float height;
        std::uint32_t material;
        const char* room;
    };
    for (const Case& c : {Case{{2.5f, 9.5f, 2}, 0, 42, "yard"}, {{12, 1.2f, 4}, 2.4f, 33, "yard"}}) {
        BFFloorQueryResult floor;
        ASSERT_TRUE(GetScene().FindFloor(c.point, floor));
        EXPECT_NEAR(floor.mHeight, c.height, 1e-3f);
        EXPECT_EQ(floor.mMaterial, c.material);
        ASSERT_TRUE(floor.mRoom);
        EXPECT_EQ(floor.mRoom->GetName(), c.room);
        EXPECT_EQ(GetScene().FindRoomBelow(c.point, false, 0), floor.mRoom);
    }
    BFRayCastResult hit;
    ASSERT_TRUE(GetScene().CastRay({{2.5f, 5.2f, 1}, {1, 0, 0}}, hit, 10000, nullptr, kWallRay));
    EXPECT_NEAR(hit.mDistance, 11.5f, 0.02f);
    EXPECT_EQ(hit.mMaterial, 38u); // brick
    EXPECT_TRUE(GetScene().IsSegmentBlocked({2.5f, 5.2f, 1}, {20, 5.2f, 1}));
    EXPECT_FALSE(GetScene().IsSegmentBlocked({2.5f, 5.2f, 1}, {10, 5.2f, 1}));
    BFFloorQueryResult none;
    EXPECT_FALSE(GetScene().FindFloor({2.5f, 9.5f, -5}, none)) << "below everything";
}

TEST_F(BFSimSceneTest, InstancesOfASharedModelCollideWhereTheyStand)
{
    Clear();
    ASSERT_TRUE(mLoader.LoadMap(mPath));
    BFMapScene& map = *BFMapScene::Get();
    std::vector<BFModelNode*> models;
    for (const std::unique_ptr<Actor>& actor : map.GetActors()) {
        if (actor->mName.Contains("keg")) {
            CollectModels(*actor->mNode, models);
        }
    }
    const BFRef<BFXformObject> thing(models.at(0));
    thing->SetShared(true);
    const std::array<BFVector3, 2> kPlaces = {{{3, 9, 2}, {6, 9, 2}}};
    for (const BFVector3& place : kPlaces) {
        Actor& actor = map.CreateActor();
        const BFRef<BFGroupNode> group = CreateSceneNode();
        group->AddChild(thing);
        group->SetPosition(place);
        group->UpdateTransform();
        actor.mNode = group;
        actor.mFlags |= Actor::kNotSimulated;
    }
    GetScene().Build(mLoader, mPath);
    for (const BFVector3& place : kPlaces) {
        BFRayCastResult hit;
        ASSERT_TRUE(GetScene().CastRay({place + BFVector3(0, 0, 3), {0, 0, -1}}, hit, 10, nullptr, kWallRay));
        EXPECT_LT(hit.mDistance, 4);
    }
}

TEST_F(BFSimSceneTest, WallBetweenRoomsBelongsToTheViewersRoom)
{
    struct Case {
        const char* room;
        BFVector3 eye, way;
    };
    const Case cases[] = {
        {"yard", {12, 3, 1}, {1, 0, 0}},  {"store", {16, 3, 1}, {-1, 0, 0}}, {"store", {20, 4, 1}, {0, 1, 0}},
        {"hall", {20, 8, 1}, {0, -1, 0}}, {"yard", {12, 7, 1}, {1, 0, 0}},   {"hall", {16, 7, 1}, {-1, 0, 0}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(testing::Message() << c.room << " from " << c.eye);
        for (const float height : {0.0f, 0.7f, 1.4f}) { // hits different triangles
            BFRayCastResult hit;
            ASSERT_TRUE(
                GetScene().CastRay({c.eye + BFVector3{0, 0, height}, c.way}, hit, 9, nullptr, kShotWallRay));
            ASSERT_TRUE(hit.mRoom);
            EXPECT_EQ(hit.mRoom->GetName(), c.room);
        }
    }
}

TEST_F(BFSimSceneTest, LinksRoomsByPortals)
{
    BFSimRoom& yard = *GetScene().FindRoomByName("yard");
    BFSimRoom& hall = *GetScene().FindRoomByName("hall");
    EXPECT_TRUE(yard.mIsOutdoor);
    EXPECT_THAT(yard.mNeighbours, Contains(&hall));
    EXPECT_EQ(hall.mNeighbours.size(), 2u);
    BFSimPortal& door = *GetScene().FindPortalByName("0d_1");
    EXPECT_EQ(GetScene().FindPortalByName("d_1"), &door) << "missions may leave out the leading number";
    EXPECT_FALSE(GetScene().FindPortalByName("d_9"));
    EXPECT_THAT(yard.mPortals, Contains(&door));
    EXPECT_TRUE(door.mIsDoor);
    const BFVector3 west = door.mCentre - BFVector3{1, 0, 0}, east = door.mCentre + BFVector3{1, 0, 0};
    EXPECT_TRUE(yard.FindPortalCrossing(west, east));
    EXPECT_FALSE(yard.FindPortalCrossing(west, west + BFVector3{0, 1, 0}));
    EXPECT_TRUE(door.CrossesGround(west, east));
    for (const float beyond : {0.0005f, 1.0f}) { // a small step must not miss the portal
        EXPECT_EQ(GetScene().FindPortalHitByRay({west, {1, 0, 0}}, 1 + beyond, 0, false), &door);
        EXPECT_EQ(GetScene().FindPortalHitByRay({east, {-1, 0, 0}}, 1 + beyond, 0, false), &door);
    }
    EXPECT_EQ(yard.mLadders.size(), 1u);
    EXPECT_TRUE(yard.FindLadderNear({10.3f, 1.2f, 0}, 0.5f, 0.5f));
    EXPECT_FALSE(yard.FindLadderNear({8, 1.2f, 0}, 0.5f, 0.5f));
    EXPECT_TRUE(hall.FindLadderNear({10.3f, 1.2f, 0}, 0.5f, 0.5f)) << "ladders may lead into other rooms";
}

struct Walker : BFSimEntity {
    bool EnterPortal(BFSimPortal& portal) override
    {
        entered = &portal;
        return true;
    }
    void LeavePortal(BFSimPortal&) override { entered = nullptr; }
    BFSimPortal* entered = nullptr;
};

TEST_F(BFSimSceneTest, NotifiesWalkersOfPortals)
{
    BFSimPortal& door = *GetScene().FindPortalByName("0d_1");
    Walker walker;
    const auto sphere = BFRef<PhysSphere>::Take(new PhysSphere(0.3f));
    const auto phantom = BFRef<PhysPhantom>::Take(
        new PhysPhantom(sphere.Get(), MakeFilterWord(kProxyLayer, 7), {{2, 9, 1}, {}}));
    walker.Own(*phantom);
    phantom->SetProperty(kCrossesPortalsProperty, phantom.Get());
    GetScene().GetWorld()->Add(phantom.Get());
    EXPECT_FALSE(walker.entered);
    phantom->SetTransform({door.mCentre, {}});
    EXPECT_EQ(walker.entered, &door);
    phantom->SetTransform({{2, 9, 1}, {}});
    EXPECT_FALSE(walker.entered);
}

TEST_F(BFSimSceneTest, CastsSpheresAndCollectsTheSurfacesTheyTouch)
{
    BFSphereCastResult hit;
    ASSERT_TRUE(GetScene().SphereCast({2.5f, 5.2f, 1}, {20, 5.2f, 1}, 0.1f, hit, nullptr, kWallRay, 0));
    EXPECT_NEAR(hit.mCentre.x, 13.9f, 0.03f);
    EXPECT_FALSE(GetScene().SphereCast({2.5f, 5.2f, 1}, {8, 5.2f, 1}, 0.1f, hit, nullptr, kWallRay, 0));
    const auto surfaces = GetScene().CollectSurfacesInSphere(nullptr, {{2.5f, 9.5f, 0.1f}, 0.5f}, 4);
    ASSERT_EQ(surfaces.size(), 1u);
    EXPECT_EQ(surfaces[0].material, 42u);
    EXPECT_TRUE(GetScene().CollectSurfacesInSphere(nullptr, {{2.5f, 9.5f, 3}, 0.5f}, 4).empty());
}

TEST(BFCollisionShape, MeshesMayBeEmpty)
{
    std::stringstream file;
    WriteBytes(file, BFCollisionShape::kMesh);
    WriteBytes(file, std::uint8_t(0));  // flags
    WriteBytes(file, std::uint16_t(7)); // material
    WriteBytes(file, std::uint16_t(0)); // class
    WriteBytes(file, std::uint32_t(0)); // parts
    BFNodeCollision collision;
    const std::shared_ptr<BFCollisionShape> mesh = ReadCollisionShape(file, {collision, true});
    ASSERT_TRUE(mesh);
    EXPECT_FALSE(mesh->shape);
}

TEST(BFNameIndex, HandlesHashCollisionsAndRefusesNamesWhenFull)
{
    TestLog log;
    int a = 1, b = 2, c = 3;
    BFNameIndex<int> index(2);
    EXPECT_TRUE(index.Insert("ab", &a));
    EXPECT_TRUE(index.Insert("ba", &b));
    EXPECT_EQ(index.Find("ba"), &b);
    EXPECT_FALSE(index.Insert("cd", &c));
    EXPECT_THAT(TestLog::Take(), HasSubstr("No room for cd"));
    index.Remove("ab");
    EXPECT_FALSE(index.Find("ab"));
    EXPECT_EQ(index.Find("ba"), &b);
}

} // namespace
