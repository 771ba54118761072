#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/scene/loaders/BFChunkHeader.h"
#include "common/code/scene/loaders/BFModelManager.h"
#include "common/code/scene/loaders/MAPLoader.h"
#include "common/code/scene/map/BFPolygonOccluder.h"
#include "common/code/scene/map/BFQuadOccluder.h"

#include <cmath>

namespace {

std::unique_ptr<BFFlatOccluder> CreateOccluder(std::uint32_t chunkType)
{
    switch (chunkType) {
    case kPolygonOccluderChunk:
        return std::make_unique<BFPolygonOccluder>();
    case kRectangleOccluderChunk:
        return std::make_unique<BFQuadOccluder>(BFQuadOccluder::kRectangle);
    case kTrapezoidOccluderChunk:
        return std::make_unique<BFQuadOccluder>(BFQuadOccluder::kTrapezoid);
    default:
        return nullptr;
    }
}

void ReadLook(std::istream& in, std::uint32_t version, BFRoom& room)
{
    if (version >= 3) {
        const auto flags = ReadBytes<std::uint32_t>(in);
        room.mIsLitByLightning = flags >> 1 & 1;
        room.mIsOutdoor = flags >> 4 & 1;
    }
    if (version >= 5) {
        room.mFog.isOfMap = ReadBytes<std::uint8_t>(in) != 0;
        room.mFog.isOn = ReadBytes<std::uint8_t>(in) != 0;
        const auto colour = ReadBytes<BFColor>(in);
        const auto part = [](float value) { return std::uint8_t(std::lrint(value * 255)); };
        room.mFog.colour = {part(colour.red), part(colour.green), part(colour.blue)};
        ReadBytes(in, room.mFog.density);
    }
}

} // namespace

bool MAPLoader::LoadRooms(std::istream& in)
{
    const BFChunkHeader list = ReadChunkHeader(in);
    if (list.type != kRoomListChunk) {
        BFErrorRecord("MAPLoader::LoadRooms") << "MAPLoader: Error reading room list.\n";
        return false;
    }
    const std::uint32_t count = ReadCount(in, kSmallestChunk);
    for (std::uint32_t i = 0; i < count; ++i) {
        Tick();
        if (!LoadRoom(in)) {
            return false;
        }
    }
    const std::uint32_t switchers = list.version >= 2 ? ReadCount(in, kSmallestChunk) : 0;
    for (std::uint32_t i = 0; i < switchers; ++i) {
        if (!LoadLightSwitcher(in)) {
            return false;
        }
    }
    return bool(in);
}

bool MAPLoader::LoadRoom(std::istream& in)
{
    const auto fail = [](const char* text) {
        BFErrorRecord("MAPLoader::LoadRoom") << text << '\n';
        return false;
    };
    const BFChunkHeader header = ReadChunkHeader(in);
    if (header.type != kRoomChunk) {
        return fail("Error reading room header.");
    }
    BFRoom* room = FindOrCreateRoom(header.name);
    if (!room) {
        return fail("There is no model of the room.");
    }
    if (mCallbacks.roomCreated) {
        room->mSimRoom = mCallbacks.roomCreated(room->GetModel()->GetNodeData(), *room);
    }
    ReadLook(in, header.version, *room);
    const std::uint32_t occluders = ReadCount(in, kSmallestChunk);
    for (std::uint32_t i = 0; i < occluders; ++i) {
        if (!LoadOccluder(in, *room)) {
            return fail("Error reading occluder.");
        }
    }
    const std::uint32_t volumes = ReadCount(in, kSmallestChunk);
    for (std::uint32_t i = 0; i < volumes; ++i) {
        if (!LoadVolume(in)) {
            return fail("Error reading volume.");
        }
    }
    const std::uint32_t decals = header.version >= 2 ? ReadCount(in, kSmallestChunk) : 0;
    for (std::uint32_t i = 0; i < decals; ++i) {
        if (!LoadLightDecal(in, *room)) {
            return fail("Error reading light decal.");
        }
    }
    return bool(in);
}

BFRoom* MAPLoader::FindOrCreateRoom(const BFString& name)
{
    BFRoom* room = mScene->FindRoomByName(name);
    BFModelManager& cache = BFModelManager::Get();
    if (!room && cache.FindModel(name)) {
        room = &mScene->CreateRoom(cache.GetSharedModel(name, mGroup));
        room->GetModel()->SetName(name); // the model list lower-cased it; portals and lights use this name
    }
    return room;
}

bool MAPLoader::LoadOccluder(std::istream& in, BFRoom& room)
{
    const BFChunkHeader header = ReadChunkHeader(in);
    std::unique_ptr<BFFlatOccluder> occluder = CreateOccluder(header.type);
    if (!occluder) {
        BFErrorRecord("MAPLoader::LoadOccluder") << "MAPLoader: Error reading occluder header.\n";
        return false;
    }
    if (!occluder->ReadChunk(in, header.version)) {
        return false;
    }
    room.AddAttachment(std::move(occluder));
    return true;
}

bool MAPLoader::LoadVolume(std::istream& in)
{
    if (ReadChunkHeader(in).type != kFogVolumeChunk) {
        BFErrorRecord("MAPLoader::LoadVolume") << "MAPLoader: Error reading volumetric fog header.\n";
        return false;
    }
    SkipBytes(in, sizeof(BFColor) + sizeof(BFBox)); // fog volumes aren't drawn
    return bool(in);
}

bool MAPLoader::LoadLightDecal(std::istream& in, BFRoom& room)
{
    if (ReadChunkHeader(in).type != kLightDecalChunk) {
        BFErrorRecord("MAPLoader::LoadLightDecal") << "MAPLoader: Error reading light decal header.\n";
        return false;
    }
    auto decal = std::make_unique<BFLightDecal>();
    if (!decal->ReadBin(in)) {
        return false;
    }
    room.AddLightDecal(std::move(decal));
    return true;
}

bool MAPLoader::LoadLightSwitcher(std::istream& in)
{
    constexpr std::uint32_t kSwitcher = 0; // the only type of entity
    auto switcher = std::make_unique<BFLightSwitcher>();
    if (ReadBytes<std::uint32_t>(in) != kSwitcher || !switcher->ReadBin(in, *mScene)) {
        return false;
    }
    mScene->mSwitchers.push_back(std::move(switcher));
    return true;
}

bool MAPLoader::LoadPortals(std::istream& in)
{
    const BFChunkHeader list = ReadChunkHeader(in);
    if (list.type != kPortalListChunk) {
        BFErrorRecord("MAPLoader::LoadPortals") << "MAPLoader: Error reading portal list.\n";
        return false;
    }
    const auto count = ReadBytes<std::uint32_t>(in);
    if (count == 0 || !mScene->GetPortals().empty()) {
        SkipBytes(in, std::uint64_t(list.size) - sizeof(count));
        return bool(in);
    }
    for (std::uint32_t i = 0; i < count; ++i) {
        Tick();
        if (!LoadPortal(in, i)) {
            return false;
        }
    }
    return bool(in);
}

bool MAPLoader::LoadPortal(std::istream& in, std::uint32_t number)
{
    constexpr std::uint32_t kCorners = 4;
    const BFChunkHeader header = ReadChunkHeader(in);
    if (!in || header.type != kPortalChunk) {
        BFErrorRecord("MAPLoader::LoadPortal") << "MAPLoader: Error reading portal header.\n";
        return false;
    }
    BFPortal& portal = NewPortal(std::to_string(number) + header.name.GetText());
    const auto count = ReadBytes<std::uint32_t>(in);
    if (count < 3 || count > kCorners) {
        return false;
    }
    std::array<BFVector3, kCorners> corners;
    ReadItems(in, std::span(corners).first(count));
    if (count < kCorners) {
        corners[3] = corners[2];
    }
    std::array<BFRoom*, 2> rooms{};
    for (BFRoom*& room : rooms) {
        BFString name;
        name.ReadBin(in);
        room = mScene->FindRoomByName(name);
        if (!room) {
            return false;
        }
    }
    portal.mRooms = rooms;
    rooms[1]->AddPortal(portal);
    if (rooms[0] != rooms[1]) {
        rooms[0]->AddPortal(portal);
    }
    if (header.version >= 2 && ReadBytes<std::uint8_t>(in)) {
        BFString name;
        name.ReadBin(in);
        portal.mAttachedModel = BFModelManager::Get().FindModel(name);
        if (!portal.mAttachedModel) {
            BFErrorRecord("MAPLoader::LoadPortal")
                << "MapLoader: Portal " << portal.mName << " couldn't find attached model " << name << '\n';
        }
    }
    RegisterPortal(portal, corners);
    return bool(in);
}

BFPortal& MAPLoader::NewPortal(const BFString& name)
{
    BFPortal& portal = mScene->CreatePortal();
    portal.mName = name;
    if (mCallbacks.portalCreated) {
        mCallbacks.portalCreated(name, portal);
    }
    return portal;
}

void MAPLoader::RegisterPortal(BFPortal& portal, const std::array<BFVector3, 4>& corners)
{
    portal.SetCorners(corners);
    if (mCallbacks.portalLinked) {
        mCallbacks.portalLinked(portal.mName, portal.mRooms[0]->GetIndex(), portal.mRooms[1]->GetIndex(),
                                corners, portal.GetBoundingSphere());
    }
}
