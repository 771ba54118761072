#include "common/code/ui/OzeUIDataMgr.h"

#include "common/code/animation/BFCharacterDataMgr.h"
#include "common/code/core/BFFileSystem.h"
#include "common/code/core/BFMemoryLog.h"
#include "common/code/scene/loaders/BFMorphMotionReader.h"
#include "common/code/scene/view/BFRenderer.h"
#include "common/code/scene/view/BFSurfaceManager.h"

namespace {

constexpr std::size_t kMostHumanMotions = 700, kMostMorphMotions = 100;
constexpr float kPeopleScale = 1.11f; // people are larger in the world than in the files

void RegisterSkeletons()
{
    BFFINDFILE files = BFFileSystem::Get().CreateFileList("skl", "character/");
    while (files.HasNext()) {
        const BFString& path = files.Next();
        const bool isOfPeople = path.GetBaseName() == "character";
        BFCharacterDataMgr::RegisterSkeletonFile(path, isOfPeople ? kPeopleScale : 1);
    }
}

BFRef<BFSurface> LoadPicture(const char* file) // null if nothing can be drawn, e.g. on a server
{
    BFRenderer* const renderer = BFRenderer::Get();
    return renderer && renderer->IsDeviceReady()
               ? renderer->GetSurfaceManager().GetTexture(file, BFPerformanceType::Interface)
               : BFRef<BFSurface>();
}

} // namespace

int OzeUIDataMgr::Initialize()
{
    const int status = BFRunnable::Initialize();
    if (status != 0) {
        return status;
    }
    RegisterSkeletons();
    mHumanMotions.resize(kMostHumanMotions);
    BFMemoryLog::Write("OzeUIDataMgr::Initialize", "OzeUIDataMgr::Startup: motion hash table created");
    mMorphMotions.resize(kMostMorphMotions);
    BFMemoryLog::Write("OzeUIDataMgr::Initialize", "OzeUIDataMgr::Startup: morph motion hash table created");
    MotionLoader::LoadMotionSet("motion/", "allmotions_human", mHumanMotions, mMotionEvents);
    std::uint16_t number = 1;
    for (const char* const file : {"blink.mtm", "breathe.mtm", "trigger_test.mtm"}) {
        mMorphMotions[number] = BFMorphMotionReader::Load(file, number, true);
        ++number;
    }
    return 0;
}

void OzeUIDataMgr::LoadTeamGraphic(int side)
{
    mTeamGraphics[side == 1 ? 0 : 1] =
        LoadPicture(side == 1 ? "hud_q7_teamgraphic.bfb" : "hud_merc_teamgraphic.bfb");
}

BFSurface* OzeUIDataMgr::GetSniperIndicator()
{
    if (!mSniperIndicator) {
        mSniperIndicator = LoadPicture("sniper_indicator.bfb");
    }
    return mSniperIndicator.Get();
}
