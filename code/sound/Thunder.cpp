#include "code/sound/Thunder.h"

#include "code/data/MissionFile.h"
#include "code/main/OzeDataMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/core/BFRandom.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/simcore/BFSimRoom.h"
#include "common/code/sound/SndMgr.h"

void Thunder::Start()
{
    mNext = BFClockMgr::Get()->GetTime() + float(BFRandom::GetShared().GetIntInRange(45, 60));
}

void Thunder::Update()
{
    constexpr std::int8_t kAnyLight = -1;
    const MissionFile& mission = OzeDataMgr::Get()->GetActiveMission();
    const auto* const player =
        BFGameObjectMgr::Find<SimHuman>(BFGameStateMgr::Get()->GetLocalPlayerObjectID());
    if ((!mission.mThunder && !mission.mRain) || !player || BFClockMgr::Get()->GetTime() < mNext) {
        return;
    }
    BFRandom& random = BFRandom::GetShared();
    PostToLocalSlot(kMsgLightningFlash, std::uint8_t(random.GetIntInRange(0, 1)), kAnyLight);
    const std::string_view file = BFGameStateMgr::Get()->GetMapFile().View();
    const std::string map(file.substr(0, file.find_first_of("_.")));
    const std::string number = std::to_string(random.GetIntInRange(1, 2));
    const bool isOutdoors = player->GetRoom() && player->GetRoom()->mIsOutdoor;
    if (SndMgr* const sounds = SndMgr::Get()) {
        sounds->PlayStream(isOutdoors ? map + "_lightning" + number + "_out"
                                      : map + "_thunder" + number + "_in");
    }
    Start();
}
