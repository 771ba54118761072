#include "code/simulation/objects/SimAdvertisement.h"

#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/objects/BuiltInPosters.h"
#include "code/simulation/objects/ModelTextures.h"
#include "common/code/core/BFB.h"
#include "common/code/core/BFBinaryStream.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/core/JpegFile.h"
#include "common/code/framework/BFGameMessage.h"
#include "common/code/scene/view/BFSurface.h"
#include "common/code/simcore/BFSimScene.h"
#include "platform/os/Files.h"

#include <algorithm>
#include <sstream>

namespace {

constexpr const char* kNoZone = "invalidname";
constexpr std::array<std::string_view, 7> kAdTextures = {"obj_propane_ad",  "obj_golfad",    "obj_cologne_ad",
                                                         "obj_cologne_ad2", "obj_poster_ad", "obj_crate_ad",
                                                         "obj_van_ad"};

} // namespace

void SimAdvertisement::InitializeFromMessage(const BFGameMessage& setup)
{
    BFVector3 position;
    BFQuaternion orientation;
    if (!setup.Read(mName, mModelName, position, orientation, mZoneName, mTextureName)) {
        return;
    }
    mTextureName.MakeLower();
    mTextureName = mTextureName.GetBaseName();
    Build(position, orientation, "SimAdvertisement::InitializeFromMessage");
    StartShow(false);
}

void SimAdvertisement::StartShow(bool isLoaded)
{
    mZoneName = mZoneName.IsEmpty() ? BFString(kNoZone) : mZoneName;
    mAdState = kStart;
    mAdTarget = mAdMedia = 0;
    ChooseBuiltInImage(isLoaded);
}

bool SimAdvertisement::ChooseBuiltInImage(bool isLoaded)
{
    const std::vector<ModelTexture> textures = CollectTextures(*mNode->AsGroup());
    const char* const file = textures.size() == 1 // models with more textures aren't plain posters
                                 ? BuiltInPosters::Choose(textures[0].texture->GetName().View(), isLoaded)
                                 : nullptr;
    BFString path;
    if (!file || !BFFileSystem::Get().FindFile(file, path)) {
        return false;
    }
    const std::string bytes = LoadFile(path.GetText());
    return ApplyAdImage(AdClient::kJpeg, std::as_bytes(std::span(bytes)));
}

std::vector<ModelTexture> SimAdvertisement::FindPoster() const
{
    std::vector<ModelTexture> textures = CollectTextures(*mNode->AsGroup());
    if (textures.size() > 1) {
        std::erase_if(textures, [this](const ModelTexture& each) {
            const std::string_view name = each.texture->GetName().View();
            return mTextureName.IsEmpty() ? std::ranges::count(kAdTextures, name) == 0
                                          : mTextureName.View() != name;
        });
    }
    textures.resize(std::min<std::size_t>(textures.size(), 1));
    return textures;
}

bool SimAdvertisement::ApplyAdImage(int type, std::span<const std::byte> bytes)
{
    BFB image;
    if (type == AdClient::kJpeg) {
        if (!ReadJpeg(bytes, image)) {
            return false;
        }
    } else if (type == AdClient::kEngineImage) {
        std::istringstream in(std::string(reinterpret_cast<const char*>(bytes.data()), bytes.size()));
        if (!image.ReadBinary(in)) {
            return false;
        }
    } else {
        return false;
    }
    const std::vector<ModelTexture> poster = FindPoster();
    if (poster.empty()) {
        return false;
    }
    poster[0].texture->ReplaceImage(std::move(image));
    return true;
}

void SimAdvertisement::WriteBin(std::ostream& out) const
{
    mModelName.WriteBin(out);
    mZoneName.WriteBin(out);
    mTextureName.WriteBin(out);
    WritePlace(out);
    SimDynamic::WriteBin(out);
}

void SimAdvertisement::ReadBin(std::istream& in)
{
    mModelName.ReadBin(in);
    mZoneName.ReadBin(in);
    mTextureName.ReadBin(in);
    ReadPlace(in);
    SimDynamic::ReadBin(in);
    if (!in) {
        return;
    }
    StartShow(true);
}
