// The order in which the simulated half of a map is built.
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/BFLoadProgress.h"
#include "common/code/simcore/BFSimMAPLoader.h"
#include "common/code/simcore/BFSimScene.h"

namespace {

// Only who builds caches looks at dates: players may get a map without any.
bool IsCacheUsable(const BFString& cache, const BFString& map, const BFString& navigation)
{
    const bool comparesDates =
        BFGameStateMgr::Get() && BFGameStateMgr::Get()->TestFlags(BFGameStateMgr::kBuildCaches);
    return FileExists(cache) &&
           !(comparesDates && (IsFileNewer(cache, map) || IsFileNewer(cache, navigation)));
}

} // namespace

void BFSimScene::Build(BFSimMAPLoader& loader, const BFString& mapPath)
{
    constexpr std::uint32_t kBuildingText = 0x670015F, kLoadingText = 0x670015E;
    ReleasePhysics();
    BFString cachePath = mapPath, navPath = mapPath;
    cachePath.SetExtension("sht");
    navPath.SetExtension("nvm");
    if (IsCacheUsable(cachePath, mapPath, navPath) && ReadSHTFile(cachePath)) {
        return;
    }
    BFErrorRecord("BFSimScene::Build", 1244) << "Loading room data from .MAP\n";
    const bool isWhole = loader.Load(FileExists(navPath), navPath); // if not, rooms keep what they have got
    SetLoadStatusText(kBuildingText);
    SetLoadProgress(-1);
    UpdateWorldBox();
    InitializeHavokWorld();
    BuildNavMesh();
    if (isWhole) { // or what is wrong would be told only once
        WriteSHTFile(cachePath);
    }
    SetLoadStatusText(kLoadingText);
    SetLoadProgress(-1);
}

void BFSimScene::BuildNavMesh()
{
    mNavMesh.Build();
    mNavMesh.Compact();
    mNavMesh.BuildDebugLines();
}
