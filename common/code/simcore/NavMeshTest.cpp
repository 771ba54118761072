#include "common/code/simcore/NavMesh.h"
#include "common/code/core/records/TestLog.h"
#include "common/code/scene/map/BFMapScene.h"
#include "common/code/simcore/BFSimMAPLoader.h"
#include "common/code/simcore/BFSimScene.h"
#include "platform/os/System.h"
#include "platform/os/TestFolder.h"

#include <gmock/gmock.h>

namespace {

using testing::HasSubstr;
using testing::Not;

// The yard of the sample mission, in a folder of its own: the scene writes its cache beside the map.
class NavMeshTest : public testing::Test {
protected:
    NavMeshTest()
    {
        std::filesystem::copy(GetProgramFolder() + "data/map/yard.map", "yard.map");
        Load();
    }
    ~NavMeshTest() override { Unload(); }

    void Load()
    {
        const BFString path = mFolder.GetPath() + "yard.map";
        BFSimMAPLoader loader;
        ASSERT_TRUE(loader.LoadMap(path));
        EXPECT_TRUE(BFSimScene::Get()->Build(loader, path));
    }
    void Unload()
    {
        BFSimScene::DestroyInstance();
        BFMapScene::Destroy();
        BFQOBLoader::SetCollisionReader({});
    }
    static const NavMesh& GetMesh() { return BFSimScene::Get()->GetNavMesh(); }
    static std::string GetRecord()
    {
        std::ostringstream out;
        GetMesh().WriteBin(out);
        return out.str();
    }

    TestLog mLog;
    TestFolder mFolder;
};

TEST_F(NavMeshTest, ConnectsAllFloorsOfTheYard)
{
    const std::vector<NavMeshNode>& nodes = GetMesh().GetNodes();
    EXPECT_LT(nodes.size(), 100u) << "made of some 570 triangles";
    std::vector<std::int32_t> reached = {0};
    int ladders = 0;
    for (std::size_t i = 0; i < reached.size(); ++i) {
        const NavMeshNode& node = GetMesh().GetNode(reached[i]);
        ASSERT_EQ(node.mLinks.size(), node.mVertices.size());
        for (const NavMeshLink& link : node.mLinks) {
            ladders += link.mIsLadder;
            if (link.mNeighbour != kNoNavNode) {
                EXPECT_EQ(std::ranges::count(GetMesh().GetNode(link.mNeighbour).mLinks, reached[i],
                                             &NavMeshLink::mNeighbour),
                          std::ranges::count(node.mLinks, link.mNeighbour, &NavMeshLink::mNeighbour));
                if (std::ranges::count(reached, link.mNeighbour) == 0) {
                    reached.push_back(link.mNeighbour);
                }
            }
        }
    }
    EXPECT_EQ(reached.size(), nodes.size());
    EXPECT_EQ(ladders, 2) << "both ends of the lookout's ladder";
}

TEST_F(NavMeshTest, FindsStraightPaths)
{
    struct Case {
        const char* name;
        BFVector3 from, to;
        bool isBlocked;
    };
    for (const Case& c : {Case{"across the yard", {2.5f, 9.5f, 0}, {9, 9.5f, 0}, false},
                          {"through the hall's wall", {2.5f, 5.2f, 0}, {20, 5.2f, 0}, true},
                          {"within the hall", {20.5f, 8.5f, 0}, {16.5f, 8.5f, 0}, false},
                          {"from an edge of the mesh to the south", {18, 3, 0}, {19, 1.2f, 0}, false},
                          {"and to the north", {18, 3, 0}, {17, 4.2f, 0}, false},
                          {"and through a wall", {18, 3, 0}, {16, 8, 0}, true},
                          {"off the map", {2.5f, 9.5f, 0}, {-20, 9.5f, 0}, true},
                          {"from outside", {-20, 9.5f, 0}, {2.5f, 9.5f, 0}, true}}) {
        std::int32_t node = kNoNavNode;
        EXPECT_EQ(NavMesh::IsStraightPathBlocked(c.from, c.to, node, kAnyRoom), c.isBlocked) << c.name;
    }
    const std::int32_t node = GetMesh().FindNodeContaining({2.5f, 9.5f, 0}, kAnyRoom);
    ASSERT_NE(node, kNoNavNode);
    EXPECT_TRUE(GetMesh().GetNode(node).Contains({2.5f, 9.5f, 0.25f}, kAnyRoom));
    EXPECT_FALSE(GetMesh().GetNode(node).Contains({2.5f, 9.5f, 0.35f}, kAnyRoom));

    BFVector3 inside;
    const std::int32_t room = GetMesh().GetNode(node).mRoom;
    const std::int32_t nearest = GetMesh().FindNearestNodes(room, {-3, 9.5f, 0}, &inside);
    EXPECT_EQ(GetMesh().FindNodeContaining(inside, room), nearest);
    EXPECT_NEAR(inside.y, 9.5f, 1);
    const BFVector3 end = GetMesh().CastRayToBoundary({2.5f, 9.5f, 0}, {-20, 0});
    EXPECT_LT(end.x, 1);
    EXPECT_NE(GetMesh().FindNodeContaining(end, room), kNoNavNode);
}

TEST_F(NavMeshTest, UsesTheMapsOwnFloorsIfTheNavigationFileIsDamaged)
{
    const std::string built = GetRecord();
    Unload();
    std::filesystem::remove("yard.sht");
    TestFolder::Write("yard.nvm", "damaged");
    Load();
    EXPECT_EQ(GetRecord(), built);
    EXPECT_FALSE(std::filesystem::exists("yard.sht"));
    EXPECT_THAT(TestLog::Take(), HasSubstr("yard.map is damaged"));
}

TEST_F(NavMeshTest, LoadsFromTheCacheUnlessItIsDamaged)
{
    const std::string built = GetRecord();
    const std::string cache = TestFolder::Read("yard.sht");
    ASSERT_FALSE(cache.empty());
    TestLog::Take();
    Unload();
    Load();
    EXPECT_EQ(GetRecord(), built);
    EXPECT_THAT(TestLog::Take(), Not(HasSubstr("Loading room data")));
    EXPECT_EQ(BFSimScene::Get()->FindRoomByName("yard")->mLadders.size(), 1u);

    for (const std::string& damaged : {cache.substr(0, cache.size() / 2), "other" + cache}) {
        Unload();
        TestFolder::Write("yard.sht", damaged);
        Load();
        EXPECT_EQ(GetRecord(), built);
        EXPECT_THAT(TestLog::Take(), HasSubstr("is built anew"));
        EXPECT_EQ(TestFolder::Read("yard.sht"), cache);
    }
}

} // namespace
