#include "common/code/scene/loaders/MAPLoader.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/records/TestLog.h"
#include "common/code/framework/BFLoadProgress.h"
#include "common/code/scene/loaders/BFChunkHeader.h"
#include "common/code/scene/loaders/BFModelManager.h"
#include "platform/os/TestFolder.h"
#include "tools/makedata/Bytes.h"

#include <gmock/gmock.h>

namespace {

using testing::ElementsAre;
using testing::HasSubstr;

std::string MakeList(std::uint32_t type, std::uint32_t version, const std::vector<std::string>& items)
{
    std::string body = Bytes(std::uint32_t(items.size()));
    for (const std::string& item : items) {
        body += item;
    }
    return Chunk(type, version, "list", body);
}

std::string MakeNode(const BFString& name) // a group without children
{
    return Chunk(47, 1, name,
                 Bytes(BFString(), std::array<float, 12>{1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0}, 0u));
}

std::string MakeObject(const BFString& name, const std::string& node)
{
    return Chunk(kObjectListChunk, 1, name, node);
}

std::string MakePortal(const BFString& first, const BFString& second)
{
    const std::array<BFVector3, 4> corners = {{{0, 0, 0}, {0, 0, 2}, {0, 1, 2}, {0, 1, 0}}};
    return Chunk(kPortalChunk, 1, "d_1", Bytes(4u, corners, first, second));
}

std::string MakeOldLight(std::uint32_t kind, const BFString& name)
{
    const std::array<float, 20> numbers = {45, 22.5f, 10, 100}; // the rest, such as its position, is 0
    return Chunk(kLightChunk, 3, name,
                 Bytes(kind, numbers, std::uint8_t(1), BFColor(), std::array<std::uint8_t, 3>{}, name));
}

// A map with two rooms, whose models are already cached.
class MAPLoaderTest : public testing::Test {
protected:
    MAPLoaderTest()
    {
        for (const char* name : {"hall", "kitchen"}) { // lower-cased, as by a list of models
            const BFRef<BFModelNode> model = BFModelManager::Get().CreateModel(BFModelNode::kIndexed);
            model->SetName(name);
            BFModelManager::Get().AddModel(*model);
            mModels.push_back(model);
        }
    }
    ~MAPLoaderTest() override { BFMapScene::Destroy(); }

    bool Load(const std::vector<std::string>& objects, const std::vector<std::string>& lights = {},
              const std::string& token = "BeginMap4.0")
    {
        const std::string room = Bytes(0x12u, std::array<std::uint32_t, 3>{}); // outdoor, lit by lightning
        const std::string extra = token.ends_with("4.5") ? std::string(13, '\0') : "";
        TestFolder::Write(
            "test.map",
            Bytes(BFString(token), 42u, extra, Chunk(kMaterialListChunk, 2, "", Bytes(0u, 0u)),
                  MakeList(kGeometryListChunk, 1, {}),
                  MakeList(kRoomListChunk, 1,
                           {Chunk(kRoomChunk, 3, "Hall", room), Chunk(kRoomChunk, 3, "Kitchen", room)}),
                  MakeList(kPortalListChunk, 1,
                           {MakePortal("Hall", "Kitchen"), MakePortal("Kitchen", "Kitchen")}),
                  MakeList(kLightListChunk, 1, lights), MakeList(kObjectListChunk, 5, objects), 0x12345678u));
        return mLoader.LoadWithSim("test.map", mStream, mWord, {});
    }

    TestFolder mFolder;
    TestLog mLog;
    std::vector<BFRef<BFModelNode>> mModels;
    MAPLoader mLoader;
    std::istringstream mStream;
    std::uint32_t mWord = 0;
};

TEST_F(MAPLoaderTest, ReportsRoomsPortalsAndObjectsToTheSimulation)
{
    std::vector<std::string> calls;
    mLoader.mCallbacks = {
        [&](Actor& actor) { calls.push_back("object " + std::string(actor.mName)); },
        [&](const BFString& name, BFPortal&) { calls.push_back("portal " + std::string(name)); },
        [&](BFNodeData*, BFRoom& room) {
            calls.push_back("room " + std::string(room.GetName()));
            return nullptr;
        },
        [&](const BFString& name, std::uint32_t first, std::uint32_t second, std::span<const BFVector3>,
            const BFSphere& sphere) {
            calls.push_back(std::string(name) + ": " + std::to_string(first) + " to " +
                            std::to_string(second));
            EXPECT_EQ(sphere.center, BFVector3(0, 0.5f, 1));
        }};
    ASSERT_TRUE(Load({MakeObject("Kitchen_chair", MakeNode("Kitchen_chair")),
                      MakeObject("Hall_lamp_nosim", MakeNode("Hall_lamp_nosim")),
                      MakeObject("Hall_odd", Chunk(99, 1, "odd", "123")), // unknown type: logged and skipped
                      MakeObject("Kitchen_chair", MakeNode("Kitchen_chair"))},
                     {}, "BeginMap4.5"));
    EXPECT_THAT(calls, ElementsAre("room Hall", "room Kitchen", "portal 0d_1", "0d_1: 0 to 1", "portal 1d_1",
                                   "1d_1: 1 to 1", "object Kitchen_chair", "object Kitchen_chair"));
    EXPECT_EQ(mWord, 42u);
    EXPECT_EQ(ReadBytes<std::uint32_t>(mStream), 0x12345678u); // the simulation continues from here
    const BFMapScene& scene = *BFMapScene::Get();
    ASSERT_EQ(scene.GetActors().size(), 2u); // both chairs are the same actor
    EXPECT_EQ(scene.GetActors()[1]->GetRoom()->GetName(), "Hall");
    EXPECT_TRUE(scene.GetActors()[1]->mFlags & Actor::kNotSimulated);
    EXPECT_EQ(scene.FindRoomByName("Kitchen")->GetPortals().size(), 2u);
    EXPECT_TRUE(scene.FindRoomByName("Hall")->mIsOutdoor);
    EXPECT_TRUE(scene.FindRoomByName("Hall")->mIsLitByLightning);
    EXPECT_EQ(GetLoadStatusText(), 0x670015Eu);
}

TEST_F(MAPLoaderTest, LightNamesContainTheirRoom)
{
    struct Case {
        std::uint32_t kind;
        const char *name, *fullName, *message;
    };
    constexpr Case kCases[] = {
        {4, "lightHall_3", "Spot_Hall_3", ""},
        {5, "lightHall_3", "Sq.Spot_Hall_3", ""},
        {3, "Point_Kitchen_1", "Point_Kitchen_1", ""},
        {4, "lightHall", nullptr, "** LightData named Spot_Hall is labeled improperly!"},
        {4, "lightCellar_3", nullptr, "** LightData named Spot_Cellar_3 : Could not find its room!"},
    };
    for (const Case& c : kCases) {
        SCOPED_TRACE(c.name);
        EXPECT_EQ(Load({}, {MakeOldLight(c.kind, c.name)}), c.fullName != nullptr);
        EXPECT_THAT(TestLog::Take(), HasSubstr(c.message));
        const BFMapScene* scene = BFMapScene::Get();
        EXPECT_TRUE(c.fullName ? scene->GetLights()[0]->mName == c.fullName : !scene);
        BFMapScene::Destroy();
    }
}

TEST_F(MAPLoaderTest, ObjectWithoutARoomFailsTheMap)
{
    EXPECT_FALSE(Load({MakeObject("Cellar_box", MakeNode("Cellar_box"))}));
    EXPECT_THAT(TestLog::Take(),
                testing::AllOf(HasSubstr("Could not find room Cellar for object Cellar_box\n"),
                               HasSubstr("Failed to load objects for map test.map\n")));
    EXPECT_EQ(BFMapScene::Get(), nullptr);
}

} // namespace
