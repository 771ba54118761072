// Builds the simulation's part of a map.
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/BFLoadProgress.h"
#include "common/code/simcore/BFSimMAPLoader.h"
#include "common/code/simcore/BFSimScene.h"

namespace {

// File dates only count when building caches: those of a player's files may mean nothing.
bool IsCacheUsable(const BFString& cache, const BFString& map, const BFString& navigation)
{
    const bool comparesDates =
        BFGameStateMgr::Get() && BFGameStateMgr::Get()->TestFlags(BFGameStateMgr::kBuildCaches);
    return FileExists(cache) &&
           !(comparesDates && (IsFileNewer(cache, map) || IsFileNewer(cache, navigation)));
}

} // namespace

bool BFSimScene::Build(BFSimMAPLoader& loader, const BFString& mapPath)
{
    constexpr std::uint32_t kBuildingText = 0x670015F, kLoadingText = 0x670015E;
    ReleasePhysics();
    BFString cachePath = mapPath, navPath = mapPath;
    cachePath.SetExtension("sht");
    navPath.SetExtension("nvm");
    if (IsCacheUsable(cachePath, mapPath, navPath) && ReadSHTFile(cachePath)) {
        return true;
    }
    BFErrorRecord("BFSimScene::Build", 1244) << "Loading room data from .MAP\n";
    const bool isWhole = loader.Load(FileExists(navPath), navPath); // if not, continues with what was loaded
    SetLoadStatusText(kBuildingText);
    SetLoadProgress(-1);
    UpdateWorldBox();
    if (mWorldBox.min.x > mWorldBox.max.x) {
        return false; // no room has a size
    }
    InitializeHavokWorld();
    BuildNavMesh();
    if (isWhole) {
        WriteSHTFile(cachePath);
    } else { // a cache would preserve the damage
        BFErrorRecord("BFSimScene::Build") << "Room data of " << mapPath << " is damaged: no cache is kept\n";
    }
    SetLoadStatusText(kLoadingText);
    SetLoadProgress(-1);
    return true;
}

void BFSimScene::BuildNavMesh()
{
    mNavMesh.Build();
    mNavMesh.Compact();
    mNavMesh.BuildDebugLines();
}
