/*
 * Loads the sample map with its simulation data and checks its rooms, actors, lights and collision
 * parts, and that the mission can be walked. LoadedMap installs a collision reader, loads the map
 * and keeps the simulation data in a stream. The first test examines the scene; the second reads
 * the rooms from that stream with SimRoom and flood fills their floor triangles with Walk. The
 * readers consume bytes in order, so each must take exactly the size of its record.
 */
#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFIntersect.h"
#include "common/code/core/BFXMLVector.h"
#include "common/code/core/records/TestLog.h"
#include "common/code/scene/loaders/BFChunkHeader.h"
#include "common/code/scene/loaders/BFModelManager.h"
#include "common/code/scene/loaders/MAPLoader.h"
#include "platform/os/System.h"
#include "platform/os/TestFolder.h"

#include <gtest/gtest.h>
#include <sstream>

namespace {

BFString GetDataFolder()
{
    return GetProgramFolder() + "data/";
}

// The collision data after a model, read as the simulation does.
class TestCollision : public BFNodeData {
public:
    std::unique_ptr<BFNodeData> Clone(BFGeometryNode&) const override { return nullptr; }

    struct Part {
        std::uint16_t kind, surface, material;
        std::vector<std::uint16_t> indices;
    };
    std::vector<BFVector3> mVertices;
    std::vector<Part> mParts;

    // Reads the vertices and then one shape. Boxes and hulls are skipped and leave mParts empty;
    // any other shape is read as a list of indexed parts.
    static std::unique_ptr<BFNodeData> Read(std::istream& in, const BFString&, std::uint32_t version,
                                            BFGeometryNode&)
    {
        EXPECT_GE(version, 26u); // older versions have no materials
        auto node = std::make_unique<TestCollision>();
        node->mVertices.resize(ReadCount(in, sizeof(BFVector3)));
        ReadItems(in, std::span(node->mVertices));
        SkipBytes(in, 8 + sizeof(BFVector3) + 48); // two words, a point and a transform
        EXPECT_EQ(ReadBytes<std::uint8_t>(in), 1u);
        constexpr std::uint32_t kBox = 0, kHull = 4;
        const auto shape = ReadBytes<std::uint32_t>(in);
        if (shape == kBox) {
            SkipBytes(in, 3 + 40);
        } else if (shape == kHull) {
            SkipBytes(in, 3);
            for (int list = 0; list < 2; ++list) { // its points and its planes
                SkipBytes(in, ReadCount(in, 16) * 16);
            }
        } else {
            SkipBytes(in, 3 + 2 + 1); // flags, a material, and whether these are strips
            node->mParts.resize(ReadCount(in, 10));
            for (Part& part : node->mParts) {
                ReadBytes(in, part.kind);
                ReadBytes(in, part.surface);
                ReadBytes(in, part.material);
                part.indices.resize(ReadCount(in, 2));
                ReadItems(in, std::span(part.indices));
                EXPECT_LT(std::ranges::max(part.indices), node->mVertices.size());
            }
        }
        // A wrong size above would leave the stream in the middle of a record, so the type of the
        // next chunk is checked. Seeking back lets the loader read that header itself.
        const std::streamoff end = in.tellg();
        const auto next = ReadChunkHeader(in).type;
        EXPECT_TRUE(next == kModelRecordChunk || next == kRoomListChunk) << next;
        in.seekg(end);
        return node;
    }
};

// Keeps the map loaded for the length of a test. The reader and the scene are global, so the
// destructor clears both before another test loads the map again.
struct LoadedMap {
    LoadedMap()
    {
        BFQOBLoader::SetCollisionReader(&TestCollision::Read);
        isLoaded = loader.LoadWithSim(GetDataFolder() + "map/yard.map", stream, identity, {});
    }
    ~LoadedMap()
    {
        BFQOBLoader::SetCollisionReader({});
        BFMapScene::Destroy();
    }

    MAPLoader loader;
    std::istringstream stream;
    std::uint32_t identity = 0;
    bool isLoaded;
};

TEST(SampleMap, HasAllRoomsAndTheirContents)
{
    // Comes before the map so that it catches what loading logs.
    TestLog log;
    LoadedMap map;
    ASSERT_TRUE(map.isLoaded);
    EXPECT_NE(map.identity, 0u); // otherwise all maps would look identical to the players of a match
    EXPECT_EQ(TestLog::Take(), "");
    const BFMapScene& scene = *BFMapScene::Get();
    ASSERT_EQ(scene.GetRooms().size(), 3u);
    const BFRoom& yard = *scene.FindRoomByName("yard");
    const BFRoom& hall = *scene.FindRoomByName("hall");
    EXPECT_TRUE(yard.mIsOutdoor);
    EXPECT_FALSE(hall.mIsOutdoor);
    EXPECT_EQ(hall.GetPortals().size(), 2u);
    EXPECT_EQ(yard.GetPortals()[0]->OtherRoom(&yard), &hall);
    EXPECT_TRUE(std::ranges::any_of(hall.GetLights(), [](const BFLight* light) {
        return light->mName.Contains("store"); // through the passage
    }));
    ASSERT_EQ(yard.GetActors().size(), scene.GetActors().size());
    EXPECT_TRUE(yard.GetActors()[0]->mName.Contains("<door>"));

    constexpr std::uint16_t kFloor = 32, kOwnVertices = 0x400;
    // The cast holds because LoadedMap had TestCollision::Read create this data.
    const auto& touched = static_cast<const TestCollision&>(*hall.GetModel()->GetNodeData());
    EXPECT_EQ(std::ranges::count_if(touched.mParts, [](const auto& part) { return part.kind & kFloor; }), 2)
        << "concrete and tiles";
    EXPECT_TRUE(
        std::ranges::all_of(touched.mParts, [](const auto& part) { return part.kind & kOwnVertices; }));
}

// A room as the simulation reads it, starting where the loader has left the stream.
struct SimRoom {
    BFBox box;
    std::vector<std::array<BFVector3, 3>> ladders; // two ends, and the side to climb them from
    std::vector<BFVector3> vertices;
    std::vector<std::array<std::uint16_t, 3>> triangles;

    // The fields come in a fixed order, so leaving one out or reading it with another size would
    // shift all that follow.
    explicit SimRoom(std::istream& in)
    {
        BFString name;
        EXPECT_EQ(ReadBytes<std::uint32_t>(in), std::uint32_t(kRoomChunk));
        name.ReadBin(in);
        EXPECT_EQ(ReadBytes<std::uint32_t>(in), 6u); // later versions have their floors in another file
        name.ReadBin(in);
        SkipBytes(in, 5);
        ReadBytes(in, box);
        ladders.resize(ReadCount(in, sizeof(ladders[0])));
        ReadItems(in, std::span(ladders));
        vertices.resize(ReadCount(in, sizeof(BFVector3)));
        ReadItems(in, std::span(vertices));
        // The count is of indices, three to a triangle: 12 indices make 4 triangles.
        triangles.resize(ReadCount(in, sizeof(std::uint16_t)) / 3);
        ReadItems(in, std::span(triangles));
    }
};

// Finds everything that people can reach on foot from a starting point, by a flood fill across the shared
// edges of the floor triangles.
class Walk {
public:
    // Indices count within a room, so triangles are stored by the positions of their corners; this
    // lets the fill pass from room to room where edges coincide. A start that is on no triangle
    // reaches nothing.
    Walk(const std::vector<SimRoom>& rooms, const BFVector3& start)
    {
        for (const SimRoom& room : rooms) {
            for (const auto& [a, b, c] : room.triangles) {
                mTriangles.push_back({room.vertices[a], room.vertices[b], room.vertices[c]});
            }
        }
        mReached.resize(mTriangles.size());
        std::vector<std::size_t> open = {Find(start)};
        while (!open.empty()) {
            const std::size_t next = open.back();
            open.pop_back();
            // Find returns the number of triangles when nothing matches, and a triangle can be
            // pushed by several neighbours before it is visited.
            if (next < mTriangles.size() && !mReached[next]) {
                mReached[next] = true;
                for (std::size_t i = 0; i < mTriangles.size(); ++i) {
                    if (ShareEdge(mTriangles[next], mTriangles[i])) {
                        open.push_back(i);
                    }
                }
            }
        }
    }
    bool Reaches(const BFVector3& place) const
    {
        const std::size_t triangle = Find(place);
        return triangle < mTriangles.size() && mReached[triangle];
    }

private:
    using Triangle = std::array<BFVector3, 3>;

    // Looks along the vertical axis and takes the first triangle that holds the place within 0.3
    // of its first corner's height, which tells floors above one another apart. Returns the number
    // of triangles if there is none.
    std::size_t Find(const BFVector3& place) const
    {
        const auto holds = [&](const Triangle& t) {
            return PointInTriangle(place, {t[0], t[1], t[2]}, {0, 0, 1}) && std::abs(place.z - t[0].z) < 0.3f;
        };
        return std::size_t(std::ranges::find_if(mTriangles, holds) - mTriangles.begin());
    }
    static bool ShareEdge(const Triangle& a, const Triangle& b) // the edge must run in opposite directions
    {
        for (std::size_t i = 0; i < 3; ++i) {
            for (std::size_t j = 0; j < 3; ++j) {
                // Neighbours with the same winding run along their common edge in opposite ways:
                // P, Q, R and Q, P, S share the edge between P and Q.
                if (a[i] == b[(j + 1) % 3] && a[(i + 1) % 3] == b[j]) {
                    return true;
                }
            }
        }
        return false;
    }

    std::vector<Triangle> mTriangles;
    std::vector<bool> mReached;
};

TEST(SampleMap, AllPositionsOfTheMissionAreReachableOnFoot)
{
    LoadedMap map;
    ASSERT_EQ(ReadChunkHeader(map.stream).type, std::uint32_t(kRoomListChunk));
    std::vector<SimRoom> rooms;
    for (auto count = ReadBytes<std::uint32_t>(map.stream); count > 0; --count) {
        rooms.emplace_back(map.stream);
    }
    // Anything left over would mean that a room was read with the wrong size.
    EXPECT_EQ(CountBytesLeft(map.stream), 0u);

    const Walk walk(rooms, {2.5f, 9.5f, 0}); // where the team arrives
    const std::string text = TestFolder::Read(std::string(GetDataFolder()) + "mission/m01.mis");
    int places = 0;
    for (std::size_t at = text.find("Pos=\""); at != std::string::npos; at = text.find("Pos=\"", at + 1)) {
        // Skips the five characters up to the opening quote and stops before the closing one: a
        // match at 10 with its closing quote at 20 gives 5 characters from 15.
        const BFVector3 place = BFTextToVector(text.substr(at + 5, text.find('"', at + 5) - at - 5));
        if (place.z == 0) { // other positions are on walls or belong to cameras
            EXPECT_TRUE(walk.Reaches(place)) << place;
            ++places;
        }
    }
    // Without a minimum the loop could pass by finding no positions at all.
    EXPECT_GE(places, 10);
    EXPECT_FALSE(walk.Reaches({6.5f, 4.5f, 0})); // inside a crate

    // A ladder begins in front of the wall and ends on top of it, both half a unit away.
    const auto& [foot, head, normal] = rooms[0].ladders.at(0);
    const BFVector3 middle = (foot + head) / 2;
    EXPECT_TRUE(walk.Reaches(BFVector3(middle.x, middle.y, foot.z) + normal / 2));
    const BFVector3 landing = BFVector3(middle.x, middle.y, head.z) - normal / 2;
    // Walk does not follow ladders, so the top is cut off from the start. A second walk that
    // begins there shows that it has a floor, since Reaches is false for a place on no triangle.
    EXPECT_FALSE(walk.Reaches(landing));
    EXPECT_TRUE(Walk(rooms, landing).Reaches(landing));
}

} // namespace
