#include "common/code/scene/loaders/MAPLoader.h"

#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFMemoryLog.h"
#include "common/code/framework/BFLoadProgress.h"
#include "common/code/scene/loaders/BFChunkHeader.h"
#include "common/code/scene/view/BFRenderer.h"
#include "common/code/scene/view/BFSurfaceManager.h"

#include <cstdlib>
#include <sstream>

namespace {

void LogMemory(std::string_view event)
{
    BFMemoryLog::Write("MAPLoader::LoadWithSim", event);
}

} // namespace

// A section of the file, and the state of the loading screen after it.
struct MAPLoader::Section {
    const char* name;
    bool (MAPLoader::*load)(std::istream& in);
    const char* event;
    int progressTarget = 0; // 0: unchanged
    float progressStep = 0;
    std::uint32_t statusText = 0;
};

bool MAPLoader::LoadWithSim(const BFString& name, std::istringstream& stream, std::uint32_t& headerWord,
                            Group group)
{
    mGroup = group;
    LogMemory("MAPLoader::LoadWithSim Begin");
    if (!OpenModelFile(name, stream)) {
        BFErrorRecord("MAPLoader::LoadWithSim") << "MAPLoader: Map " << name << " could not open \n";
        return false;
    }
    const bool isMap = ReadBeginToken(stream);
    if (!isMap) {
        BFErrorRecord("MAPLoader::LoadWithSim") << "Map " << name << " is not a valid map file\n";
    } else {
        SetLoadProgress(0);
        mProgressTick = [] { SetLoadProgress(-1); };
        SetLoadProgressTarget(30, 0.2f);
        SetLoadStatusText(0x670015A);
        mScene = &BFMapScene::Create();
        LogMemory("MAPLoader::LoadWithSim Scene::Initialized");
        ReadBytes(stream, headerWord);
        SkipBytes(stream, mMapVersion > 4 ? 13 : 0);
    }
    const bool isLoaded = isMap && LoadSections(name, stream);
    if (!isLoaded) {
        BFMapScene::Destroy();
        stream.str({});
    }
    mScene = nullptr;
    ClearTables();
    return isLoaded;
}

bool MAPLoader::LoadSections(const BFString& name, std::istream& in)
{
    static constexpr Section kSections[] = {
        {"materials", &MAPLoader::LoadMapMaterials, "Loaded Materials", 35, 1, 0x670015B},
        {"geometries", &MAPLoader::LoadGeometries, "Loaded Geometries", 40, 0.5f, 0x670015C},
        {"rooms", &MAPLoader::LoadRooms, "Loaded Rooms"},
        {"portals", &MAPLoader::LoadPortals, "Loaded Portals"},
        {"lights", &MAPLoader::LoadLights, "Loaded Lights", 55, 1, 0x670015D},
        {"objects", &MAPLoader::LoadObjects, "Loaded Objects"},
    };
    if (mLoadsTextures && BFRenderer::Get()) {
        BFRenderer::Get()->GetSurfaceManager().ResetTextureIds();
    }
    CreatePOBLoader();
    for (const Section& section : kSections) {
        if (!(this->*section.load)(in)) {
            BFErrorRecord("MAPLoader::LoadWithSim")
                << "Failed to load " << section.name << " for map " << name << '\n';
            return false;
        }
        LogMemory(section.event);
        if (section.progressTarget > 0) {
            SetLoadProgressTarget(section.progressTarget, section.progressStep);
            SetLoadStatusText(section.statusText);
        }
    }
    SetLoadProgressTarget(90, float(90 - GetLoadProgress()) / 30); // while the simulation loads
    SetLoadStatusText(0x670015E);
    mScene->PrepareLoadedGeometry();
    LogMemory("DONE ");
    return true;
}

void MAPLoader::CreatePOBLoader()
{
    mObjectLoader = std::make_unique<POBLoader>();
    mObjectLoader->mTextures = &mTextures;
    LogMemory("POBLoader Created");
}

bool MAPLoader::ReadBeginToken(std::istream& in)
{
    BFString token;
    token.ReadBin(in);
    mMapVersion = float(std::atof(token.Right(3).GetText()));
    return token.Contains("BeginMap");
}

bool MAPLoader::LoadGeometries(std::istream& in)
{
    if (!ReadChunkHeader(in).IsGeometryList()) {
        BFErrorRecord("MAPLoader::LoadGeometries") << "MAPLoader: Error loading geometry chunk header\n";
        return false;
    }
    return LoadModels(in, true, mScene->mModels);
}

BFRef<BFModelNode> MAPLoader::CreateModel(std::uint32_t kind)
{
    switch (kind) {
    case BFModelNode::kIndexed:
        return BFModelKind::Create(BFModelNode::kMorphing); // in maps these may morph
    case BFModelNode::kStripped:
        return BFModelKind::Create(kind);
    default:
        return {};
    }
}

bool MAPLoader::LoadObjects(std::istream& in)
{
    const BFChunkHeader list = ReadChunkHeader(in);
    if (list.type != kObjectListChunk) {
        BFErrorRecord("MAPLoader::LoadObjects") << "MAPLoader: Error reading object list header.\n";
        return false;
    }
    mActors.clear();
    for (const std::unique_ptr<Actor>& actor : mScene->GetActors()) {
        mActors.insert({actor->mName, actor.get()});
    }
    const std::uint32_t count = ReadCount(in, kSmallestChunk);
    for (std::uint32_t i = 0; i < count; ++i) {
        Tick();
        if (!LoadObject(in, list.version)) {
            return false;
        }
    }
    return bool(in);
}

bool MAPLoader::LoadObject(std::istream& in, std::uint32_t listVersion)
{
    std::streamoff end = 0;
    if (listVersion > 4) {
        const BFChunkHeader header = ReadChunkHeader(in);
        end = in.tellg() + std::streamoff(header.size);
        if (const auto known = mActors.find(header.name); known != mActors.end()) {
            in.seekg(end);
            return PlaceActor(*known->second);
        }
    }
    const BFRef<BFGroupNode> node = mObjectLoader->LoadNode(in, listVersion, Group{}, 0, nullptr);
    if (!node) {
        BFErrorRecord("MAPLoader::LoadObject") << "MAPLoader: Couldn't load node.\n";
        if (end > 0) {
            in.clear();
            in.seekg(end);
        }
        return bool(in);
    }
    for (BFGroupNode* each = node.Get(); each; each = each->GetAttachedNode()) {
        each->UpdateTransform();
    }
    Actor& actor = mScene->CreateActor();
    actor.mKind = Actor::Kind::WorldNode;
    actor.mCategory = kLevelCategory;
    actor.mName = node->GetName();
    actor.mNode = node;
    actor.SetNodeLightState(0);
    actor.mFlags |= Actor::kFromMap;
    mActors.insert({actor.mName, &actor});
    return PlaceActor(actor);
}

// The name of an object begins with that of its room.
BFString MAPLoader::FindRoomName(const BFString& objectName)
{
    const int end = objectName.Find('_');
    if (end < 0) {
        BFErrorRecord("MAPLoader::FindRoomName")
            << "MAPLoader: Could not find room name in " << objectName << '\n';
        return "NONE";
    }
    return objectName.MidCount(0, end);
}

bool MAPLoader::PlaceActor(Actor& actor)
{
    const BFString roomName = FindRoomName(actor.mName);
    BFRoom* room = mScene->FindRoomByName(roomName);
    if (!room) {
        BFErrorRecord("MAPLoader::LoadObject") << "MAPLoader::LoadObject: Could not find room " << roomName
                                               << " for object " << actor.mName << '\n';
        return false;
    }
    actor.SetRoom(room);
    if (actor.mName.Contains("nosim")) {
        actor.mFlags |= Actor::kNotSimulated;
    } else if (mCallbacks.objectCreated) {
        mCallbacks.objectCreated(actor);
    }
    return true;
}
