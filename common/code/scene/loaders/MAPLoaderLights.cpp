#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/scene/loaders/BFChunkHeader.h"
#include "common/code/scene/loaders/MAPLoader.h"

bool MAPLoader::LoadLights(std::istream& in)
{
    constexpr std::uint32_t kHasLists = 0x80000000;
    const BFChunkHeader list = ReadChunkHeader(in);
    if (list.type != kLightListChunk) {
        BFErrorRecord("MAPLoader::LoadLights") << "MAPLoader: Error reading light list.\n";
        return false;
    }
    const auto count = ReadBytes<std::uint32_t>(in);
    mLights.clear();
    for (std::uint32_t i = 0; i < (count & ~kHasLists); ++i) {
        Tick();
        if (!LoadLight(in)) {
            return false;
        }
    }
    return (count & kHasLists) == 0 ? bool(in) : LoadLightLists(in);
}

bool MAPLoader::LoadLight(std::istream& in)
{
    constexpr std::uint32_t kLastOldRecord = 3, kLastWithoutKind = 9, kEveryState = 3;
    const BFChunkHeader header = ReadChunkHeader(in);
    if (!in || header.type != kLightChunk) {
        BFErrorRecord("MAPLoader::LoadLight") << "MAPLoader: Error reading light header.\n";
        return false;
    }
    BFLight& light = NewLight(header.name);
    if (header.version <= kLastOldRecord ? !light.ReadOldRecord(in)
                                         : header.size > 0 && !light.ReadRecord(in)) {
        return false;
    }
    if (header.version <= kLastWithoutKind && light.mName.StartsWith("light")) {
        light.mName = light.GetPrefix() + light.mName.From(5);
    }
    const int start = light.mName.Find('_');
    const int end = start < 0 ? -1 : light.mName.FindCharFrom('_', start + 1);
    if (end < 0) {
        BFErrorRecord("MAPLoader::LoadLight")
            << "** LightData named " << light.mName << " is labeled improperly!\n";
        return false;
    }
    BFRoom* room = mScene->FindRoomByName(
        light.mName.View().substr(std::size_t(start) + 1, std::size_t(end - start) - 1));
    if (!room) {
        BFErrorRecord("MAPLoader::LoadLight")
            << "** LightData named " << light.mName << " : Could not find its room!\n";
        return false;
    }
    if (light.mLightStates == 0) {
        light.mLightStates = kEveryState;
    }
    light.mFlags[BFLight::kEnabled] = light.mLightStates & 1;
    room->AddLight(light, true);
    return true;
}

BFLight& MAPLoader::NewLight(const BFString& name)
{
    BFLight& light = mScene->CreateLight();
    light.mName = name;
    mLights.push_back(&light);
    return light;
}

// Reads which lights shine on each part of each room.
bool MAPLoader::LoadLightLists(std::istream& in)
{
    mScene->mHasLightLists = true;
    for (const std::unique_ptr<BFRoom>& room : mScene->GetRooms()) {
        for (std::uint32_t part = 0; part < room->GetModel()->GetSubMeshCount(); ++part) {
            const auto count = ReadBytes<std::uint16_t>(in);
            for (std::uint32_t i = 0; i < count; ++i) {
                const auto index = ReadBytes<std::uint16_t>(in);
                if (!in || index >= mLights.size()) {
                    return false;
                }
                if (BFLightNode* node = GetLightNode(index)) {
                    room->GetModel()->GetSubMesh(part)->AddPassEntry(*node, 0);
                }
            }
        }
    }
    return bool(in);
}
