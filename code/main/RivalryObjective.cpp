#include "code/main/RivalryObjective.h"

#include "code/main/GameTrackerLog.h"
#include "code/main/OzeStateMgr.h"
#include "code/main/RivObjBomb.h"
#include "code/main/RivObjHostage.h"
#include "code/main/RivObjUplink.h"
#include "code/network/OzeNetworkMgr.h"
#include "code/simulation/objects/SimManipulatableObject.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/simcore/BFSimScene.h"
#include "common/code/ui/BFStrMgr.h"

void CountPoints(std::uint8_t slot, std::size_t counter, std::int32_t points)
{
    OzeStateMgr& state = *OzeStateMgr::Get();
    if (!IsAuthority(kPlayersTeam) || !state.IsValidPlayerSlot(slot)) {
        return;
    }
    state.AddStatistic(slot, counter, points); // also updates the team's score
    if (OzeNetworkMgr* const network = OzeNetworkMgr::Get()) {
        network->SubmitPlayerStats(slot);
    }
    state.BroadcastStatistics(OzeStateMgr::kAllTeams);
}

std::unique_ptr<RivalryObjective> RivalryObjective::Create(std::uint8_t kind)
{
    switch (kind) {
    case kBomb:
        return std::make_unique<RivObjBomb>();
    case kUplink:
        return std::make_unique<RivObjUplink>();
    case kHostage:
        return std::make_unique<RivObjHostage>();
    default:
        return nullptr;
    }
}

bool RivalryObjective::IsInSameRoom(const RivalryObjective& other) const
{
    return std::ranges::find_first_of(mRooms, other.mRooms) != mRooms.end();
}

SimManipulatableObject* RivalryObjective::Find(std::int32_t id)
{
    return BFGameObjectMgr::Find<SimManipulatableObject>(id);
}

bool RivalryObjective::GetObjectFromID(std::int32_t id)
{
    const SimManipulatableObject* const object = Find(id);
    if (!object) {
        BFErrorRecord("RivalryObjective::GetObjectFromID")
            << "Failed to find SimManipulatableObject with ID: " << id << '\n';
        return false;
    }
    mRooms.push_back(object->GetRoomID());
    PostToLocalSlot(kMsgLeaveWorld, id);
    return true;
}

void RivalryObjective::SendIn(std::int32_t id)
{
    if (SimManipulatableObject* const object = Find(id)) {
        object->Reset();
    }
    SendMessageToTeamMask1(kPlayersTeam, kMsgEnterWorld, id);
}

void RivalryObjective::SendOut(std::int32_t id)
{
    SendMessageToTeamMask1(kPlayersTeam, kMsgLeaveWorld, id);
}

int RivalryObjective::GetTeam(std::uint8_t slot)
{
    return slot < kPlayerSlotCount ? OzeStateMgr::Get()->GetGameInfo().GetTeamOfSlot(slot) : -1;
}

void RivalryObjective::Tell(std::uint32_t text)
{
    if (OzeNetworkMgr::Get() && BFStrMgr::Get()) {
        OzeNetworkMgr::Get()->SendServerText(BFStrMgr::Get()->GetString(text));
    }
}

void RivalryObjective::Reward(std::uint8_t slot, std::size_t counter, std::uint32_t points,
                              const char* event) const
{
    CountPoints(slot, counter, std::int32_t(points));
    GameTrackerLog::LogCapture(slot, event);
}

void RivalryObjective::AnnounceCapture(std::uint8_t slot) const
{
    SendMessageToTeamMask1(kPlayersTeam, kMsgObjectiveCaptured, slot, mIndex);
}
