#include "code/data/StringHash.h"
#include "common/code/effects/AnimatedLightEffect.h"
#include "common/code/scene/loaders/BFChunkHeader.h"
#include "common/code/scene/map/BFLight.h"
#include "tools/makedata/Bytes.h"
#include "tools/makedata/Parts.h"
#include "tools/makedata/maps/LightMap.h"
#include "tools/makedata/models/ModelFile.h"

#include <cstdio>

namespace {

constexpr std::uint32_t kRoomVersion = 5, kLightVersion = 5, kLightRecordVersion = 17, kObjectListVersion = 6;
constexpr std::uint32_t kSimRoomVersion = 6; // the last version with the floor in the map

std::string MakeList(std::uint32_t type, std::uint32_t version, const std::vector<std::string>& items,
                     const std::string& rest = {})
{
    return Chunk(type, version, "list", CountedBytes(items) + rest);
}

template <class T, class Make> std::vector<std::string> MakeAll(const std::vector<T>& sources, Make make)
{
    std::vector<std::string> made;
    std::ranges::transform(sources, std::back_inserter(made), make);
    return made;
}

std::string MakeRoom(const LevelLight& light, const LevelRoom& room)
{
    constexpr std::uint32_t kLitByLightning = 0x2, kOutdoor = 0x10;
    const std::uint32_t flags =
        (light.HasLightning(room) ? kLitByLightning : 0) | (room.mIsOutdoor ? kOutdoor : 0);
    const std::array<std::uint8_t, 2> looks = {1, 0};
    const std::array<std::uint32_t, 3> nothingInIt{};
    return Chunk(kRoomChunk, kRoomVersion, room.mName, Bytes(flags, looks, BFColor(), 1.0f, nothingInIt));
}

// True if the second room is on the right when looking along the opening.
bool LeadsRight(const Level& level, const LevelOpening& opening)
{
    const auto second = std::ranges::find(level.mRooms, opening.mSecondRoom, &LevelRoom::mName);
    const BFVector3 right = opening.GetAlong().Cross({0, 0, 1});
    return right.Dot(second->GetBox().GetCenter() - opening.mAt) > 0;
}

std::string MakePortal(const Level& level, const LevelOpening& opening)
{
    std::array<BFVector3, 4> corners = opening.GetCorners();
    if (!LeadsRight(level, opening)) { // their order tells the game on which side each room is
        std::ranges::reverse(corners);
    }
    return Chunk(kPortalChunk, 2, opening.mName,
                 Bytes(std::uint32_t(corners.size()), corners, opening.mFirstRoom, opening.mSecondRoom,
                       std::uint8_t(0)));
}

std::string MakeLight(BFLight::Kind kind, const LevelLamp& lamp, const BFString& name)
{
    const BFVector3 direction = lamp.mIsSun ? -lamp.mAt.GetNormalized() : BFVector3(0, 0, -1);
    BFQuaternion orientation;
    orientation.SetFromTwoVectors({1, 0, 0}, direction);
    const std::array<float, 4> shape = {45, 0, 0, 0.5f}; // cone angle, its half, unused, half width
    const std::array<BFVector3, 2> unused{};
    const std::uint8_t no = 0, yes = 1;
    const std::string first =
        Bytes(kLightRecordVersion, kind, shape, 0.5f, lamp.mRange, lamp.mRange * lamp.mRange, direction,
              orientation, lamp.mIsSun ? BFVector3() : lamp.mAt, unused, yes, lamp.GetColour(),
              std::array{yes, yes, no, no}, name, BFString("none"));
    // In the game, the light of lamps falls off with the square of the distance, in the light map more
    // slowly. This makes both equal a few steps from the lamp, where people are.
    const float power = kind == BFLight::kPoint ? lamp.mPower * lamp.mRange * lamp.mRange / 20 : lamp.mPower;
    const std::array<float, 5> steady = {0, 1, 0, 1, 0};
    const bool pulses = lamp.mPulse > 0;
    const std::uint32_t motion = pulses ? AnimatedLightEffect::kPulse : AnimatedLightEffect::kSteady;
    const std::uint32_t states = lamp.mIsLightning ? 2 : 3; // lighting states of the room in which it shines
    const std::string rest =
        Bytes(no, states, yes, std::uint32_t(0), yes, std::uint32_t(0), no, power, no, std::uint32_t(0),
              steady, no, no, lamp.GetColour(), yes, yes, no, 0.25f, 0.0f, BFVector3(0, 0, 1),
              std::uint8_t(pulses), BFString(), BFString(), motion, pulses ? lamp.mPulse : 1.0f, yes, yes);
    return Chunk(kLightChunk, kLightVersion, name, first + rest);
}

// Lights for people and moving objects: the lamps, and in each room one for the scattered light.
std::vector<std::string> MakeLights(const Level& level, const LevelLight& light)
{
    std::vector<std::string> lights;
    const auto add = [&](BFLight::Kind kind, const char* prefix, const LevelLamp& lamp) {
        const BFString name = // the game finds its room by the name
            prefix + std::string(lamp.mRoom) + "_" + std::to_string(lights.size() + 1);
        lights.push_back(MakeLight(kind, lamp, name));
    };
    for (const LevelLamp& lamp : level.mLights) {
        add(lamp.mIsSun ? BFLight::kSun : BFLight::kPoint, lamp.mIsSun ? "Sun_" : "Point_", lamp);
    }
    for (const LevelRoom& room : level.mRooms) {
        LevelLamp lamp;
        lamp.mRoom = room.mName;
        lamp.mAt = room.GetBox().GetCenter();
        const BFColor colour = light.GetAround(room, lamp.mAt);
        lamp.mColour = 255 * BFVector3(colour.red, colour.green, colour.blue);
        add(BFLight::kAmbient, "Ambient_", lamp);
    }
    return lights;
}

BFString GetModelName(const LevelProp& prop, const LevelPlace& look)
{
    return prop.mName + "_" + look.mThing;
}

// Every group in a map ends with a flag and, if set, the group that replaces it once the object is broken.
std::string MakeNextLook(const std::string& group)
{
    return Bytes(std::uint8_t(!group.empty()), group);
}

// The door opens into the second room. Its hinge is where the opening starts.
std::string MakeDoor(const Level& level, const LevelOpening& opening)
{
    const float degrees = LeadsRight(level, opening) ? -90.0f : 90.0f;
    const BFString name = opening.mFirstRoom + "_" + opening.mName.GetText() + "<door>";
    const std::string node = MakeGroup(name, "penetrationType=hollowThinMetal\ndoorversion=2\n",
                                       opening.GetStart(), {{0, 0}, {0.9f, degrees}}, false,
                                       {MakeModelReference("door_" + opening.mName)}, MakeNextLook({}));
    return Chunk(kObjectListChunk, 1, name, node);
}

std::string MakeProp(const LevelProp& prop)
{
    const BFString name = prop.mRoom + "_" + prop.mName + prop.mTag;
    BFString text = prop.mText + "|"; // ends the last line as well
    text.Replace('|', '\n');
    const std::vector<LevelPlace> looks = prop.GetLooks();
    std::vector<Turn> turns;
    for (const LevelMove& move : prop.mMoves.Items()) {
        turns.push_back({move.mSeconds, move.mDegrees, move.mAt});
    }
    std::vector<std::string> parts;
    for (std::size_t i = 0; const LevelPlace& part : prop.GetParts()) {
        const LevelPart& own = prop.mParts[std::uint32_t(i++)];
        parts.push_back(MakeGroup(own.mName, {}, own.mAt, {}, false,
                                  {MakeModelReference(GetModelName(prop, part))}, MakeNextLook({})));
    }
    std::string node;
    if (looks.empty()) {
        node = MakeGroup(name, text, prop.mAt, turns, false, parts, MakeNextLook({}));
    }
    for (std::size_t i = looks.size(); i-- > 0;) {
        node = MakeGroup(name, i == 0 ? text : BFString(), prop.mAt, turns, false,
                         {MakeModelReference(GetModelName(prop, looks[i]))}, MakeNextLook(node));
    }
    return Chunk(kObjectListChunk, 1, name, node);
}

// The simulation's part of a room, which the map has after all visible parts.
std::string MakeSimRoom(const Level& level, const LevelRoom& room)
{
    const FloorMesh floor = MakeFloor(level, room);
    const std::vector<std::string> ladders = MakeAll(level.GetLadders(room), [](const LevelLadder& ladder) {
        return Bytes(ladder.mFrom, ladder.mTo, ladder.mNormal);
    });
    return Bytes(std::uint32_t(kRoomChunk), BFString("Version"), kSimRoomVersion, room.mName,
                 std::uint32_t(0), std::uint8_t(room.mIsOutdoor), room.GetBox(), CountedBytes(ladders),
                 CountedBytes(floor.vertices.Items()), CountedBytes(floor.indices));
}

std::string MakeMap(const Level& level, const LevelLight& light, LightMap& lightMap)
{
    std::vector<LevelOpening> doors;
    std::ranges::copy_if(level.mOpenings, std::back_inserter(doors),
                         [](const LevelOpening& opening) { return !opening.mDoor.IsEmpty(); });
    std::vector<ModelSource> models;
    std::vector<std::string> collisions;
    for (const LevelRoom& room : level.mRooms) {
        models.push_back(MakeRoomModel(level, room, light, lightMap));
        collisions.push_back(MakeRoomCollision(level, room));
    }
    for (const LevelOpening& door : doors) {
        models.push_back(MakeDoorModel(level, door, light));
        collisions.push_back(MakeDoorCollision(level, door));
    }
    for (const LevelProp& prop : level.mProps) {
        std::vector<LevelPlace> looks = prop.GetLooks();
        std::ranges::move(prop.GetParts(), std::back_inserter(looks));
        for (const LevelPlace& look : looks) {
            models.push_back(MakePropModel(level, look, light));
            models.back().name = GetModelName(prop, look);
            collisions.push_back(MakePropCollision(level, prop, look));
        }
    }
    const ModelTextures textures = CollectTextures(models);
    std::vector<std::string> records;
    for (std::size_t i = 0; i < models.size(); ++i) {
        records.push_back(MakeModelRecord(models[i], textures, collisions[i]));
    }
    std::vector<std::string> objects =
        MakeAll(doors, [&level](const LevelOpening& door) { return MakeDoor(level, door); });
    std::ranges::move(MakeAll(level.mProps, MakeProp), std::back_inserter(objects));
    const std::string content = Bytes(
        MakeMaterialList(textures), MakeGeometryList(records),
        MakeList(kRoomListChunk, 2,
                 MakeAll(level.mRooms, [&light](const LevelRoom& room) { return MakeRoom(light, room); }),
                 Bytes(std::uint32_t(0))),
        MakeList(kPortalListChunk, 1,
                 MakeAll(level.mOpenings,
                         [&level](const LevelOpening& opening) { return MakePortal(level, opening); })),
        MakeList(kLightListChunk, 1, MakeLights(level, light)),
        MakeList(kObjectListChunk, kObjectListVersion, objects),
        MakeList(kRoomListChunk, 1,
                 MakeAll(level.mRooms, [&](const LevelRoom& room) { return MakeSimRoom(level, room); })));
    // Machines that play together compare this hash to see whether they have the same map.
    return Bytes(BFString("BeginMap4.0"), HashOneAtATime(content), content);
}

} // namespace

bool MakeMaps(const DataFolders& folders)
{
    Level level;
    if (!level.Read(folders.from / "sample-src/level.xml")) {
        return false;
    }
    const std::filesystem::path map = folders.to / "map" / (std::string(level.mName) + ".map");
    std::error_code error; // the file may not exist yet
    const auto before = std::filesystem::last_write_time(map, error);
    const LevelLight light(level);
    LightMap lightMap(light, level.mName + "_light.bfb");
    const auto write = [&folders](const BFString& texture, const PaintedPicture& picture) {
        return WriteDataFile(folders.to / "textures" / texture.GetText(),
                             MakeTexture(picture, false, false, {.detail = 2}));
    };
    if (!WriteDataFile(map, MakeMap(level, light, lightMap)) ||
        !write(lightMap.GetTexture(), lightMap.GetPicture()) ||
        !write(lightMap.GetLightningTexture(), lightMap.GetLightningPicture())) {
        return false;
    }
    if (lightMap.IsFull()) {
        std::fprintf(stderr, "%s: there is no room for all its light\n", map.c_str());
        return false;
    }
    if (std::filesystem::last_write_time(map) != before) {
        // The game uses its cached copy of a map even if that is older than the map.
        std::filesystem::remove(std::filesystem::path(map).replace_extension("sht"));
    }
    return true;
}
