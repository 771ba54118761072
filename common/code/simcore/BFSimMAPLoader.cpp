#include "common/code/simcore/BFSimMAPLoader.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/scene/loaders/BFChunkHeader.h"
#include "common/code/simcore/BFNodeCollision.h"
#include "common/code/simcore/BFSimScene.h"

namespace {

constexpr std::size_t kMostRooms = 256; // surface words hold the room in 8 bits

void ReadName(std::istream& in, BFString& name, std::uint32_t& version)
{
    version = 0;
    name.ReadBin(in);
    if (name == "Version") {
        ReadBytes(in, version);
        name.ReadBin(in);
    }
}

void ReportUnknownRoom(const BFString& name)
{
    const auto write = [](unsigned line, std::string_view text) {
        BFErrorRecord("BFSimMAPLoader::LoadSimRooms", line) << text;
    };
    const std::string asterisks = std::string(78, '*') + '\n';
    write(350, asterisks);
    write(351, asterisks);
    BFErrorRecord("BFSimMAPLoader::LoadSimRooms", 352)
        << "BFSimMAPLoader ERROR: Room " << name << " not found.\n";
    write(353, "    Possible causes: \n");
    write(354, "\t1) Room is listed in the room list.txt file, but not in the map.\n");
    write(355, "\t2) Room is not connected to any other room in the map.\n");
    write(356, asterisks);
    write(357, asterisks);
}

} // namespace

BFSimMAPLoader::BFSimMAPLoader()
{
    BFQOBLoader::SetCollisionReader(&BFNodeCollision::Read);
    mLoader.mCallbacks.roomCreated = [](BFNodeData*, BFRoom& room) {
        return &BFSimScene::GetInstance().CreateRoom(room);
    };
    mLoader.mCallbacks.portalCreated = [](const BFString& name, BFPortal& portal) {
        BFSimScene::GetInstance().CreatePortal(name, portal);
    };
    mLoader.mCallbacks.portalLinked = [](const BFString& name, std::uint32_t first, std::uint32_t second,
                                         std::span<const BFVector3> corners, const BFSphere& sphere) {
        BFSimScene::GetInstance().SetupPortal(name, first, second, corners, sphere.center);
    };
}

bool BFSimMAPLoader::LoadMap(const BFString& path)
{
    BFSimScene::GetInstance();
    std::uint32_t identity = 0;
    if (!mLoader.LoadWithSim(path, mStream, identity, {})) {
        return false;
    }
    if (BFSimScene::Get()->GetRooms().size() > kMostRooms) {
        BFErrorRecord("BFSimMAPLoader::LoadMap") << path << " has more than " << kMostRooms << " rooms\n";
        return false;
    }
    BFSimScene::Get()->SetMapIdentity(identity);
    return true;
}

bool BFSimMAPLoader::Load(bool hasNavFile, const BFString& navPath)
{
    std::istringstream navigation;
    if (hasNavFile && !OpenModelFile(navPath, navigation)) {
        return false;
    }
    return LoadSimRooms(hasNavFile ? &navigation : nullptr);
}

bool BFSimMAPLoader::FindChunk(std::uint32_t type)
{
    while (mStream.peek() != std::istream::traits_type::eof()) {
        const std::streamoff start = mStream.tellg();
        const BFChunkHeader header = ReadChunkHeader(mStream);
        if (header.type == type) {
            return bool(mStream);
        }
        if (header.type == kMaterialListChunk) { // its size includes the header
            mStream.seekg(start + std::streamoff(sizeof(header.size)));
        }
        SkipBytes(mStream, header.size);
    }
    return false;
}

bool BFSimMAPLoader::GetRoomHeader(BFString& name, std::uint32_t& version)
{
    if (ReadBytes<std::uint32_t>(mStream) != kRoomChunk) {
        BFErrorRecord("BFSimMAPLoader::GetRoomHeader", 470) << "Invalid room chunk type.\n";
        return false;
    }
    ReadName(mStream, name, version);
    return bool(mStream);
}

bool BFSimMAPLoader::LoadSimRooms(std::istream* navigation)
{
    constexpr std::uint32_t kSmallestRoom = 41;
    if (!FindChunk(kRoomListChunk)) {
        BFErrorRecord("BFSimMAPLoader::LoadSimRooms", 320) << "Couldn't find Room List ID\n";
        return false;
    }
    const std::uint32_t count = ReadCount(mStream, kSmallestRoom);
    for (std::uint32_t i = 0; i < count; ++i) {
        BFString name;
        std::uint32_t version = 0;
        if (!GetRoomHeader(name, version)) {
            BFErrorRecord("BFSimMAPLoader::LoadSimRooms", 339) << "Failed to read room header for room\n";
            return false;
        }
        BFSimRoom* const room = BFSimScene::Get()->FindRoomByName(name);
        if (!room) {
            ReportUnknownRoom(name);
            return false;
        }
        room->ReadMapRoom(mStream, version);
    }
    return mStream && (!navigation || ReadNvm(*navigation));
}

bool BFSimMAPLoader::ReadNvm(std::istream& in)
{
    constexpr std::uint32_t kSmallestRoom = 16;
    BFString header;
    header.ReadBin(in);
    if (!header.Contains("BeginNvm")) {
        return false;
    }
    ReadChunkHeader(in);
    const std::uint32_t count = ReadCount(in, kSmallestRoom);
    for (std::uint32_t i = 0; i < count; ++i) {
        BFString name;
        std::uint32_t version = 0;
        ReadBytes<std::uint32_t>(in);
        ReadName(in, name, version);
        BFSimRoom* const room = BFSimScene::Get()->FindRoomByName(name);
        if (!room) {
            return false;
        }
        room->ReadNavFloor(in);
    }
    return bool(in);
}
