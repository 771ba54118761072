// The running game in saved games and replays: its managers write themselves, one after the other.
#include "code/ai/OzeAIMgr.h"
#include "code/effects/OzeEffectsMgr.h"
#include "code/main/OzeDataMgr.h"
#include "code/main/OzeGameMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "code/script/OzeScriptMgr.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/OzeMessageMgr.h"

namespace {

std::array<BFRunnable*, 5> GetSavedManagers()
{
    return {BFClockMgr::Get(), OzeSimulationMgr::Get(), OzeAIMgr::Get(), OzeRulesMgr::Get(),
            OzeScriptMgr::Get()};
}

} // namespace

void OzeGameMgr::WriteBin(std::ostream& out) const
{
    for (const BFRunnable* const manager : GetSavedManagers()) {
        manager->WriteBin(out);
    }
    OzeEffectsMgr::Get()->WriteBin(out);
}

void OzeGameMgr::ReadBin(std::istream& in)
{
    for (BFRunnable* const manager : GetSavedManagers()) {
        if (in) {
            manager->ReadBin(in);
        }
    }
    if (!in) {
        return;
    }
    SendMessageToTeamMask1(kPlayersTeam, kMsgMissionBuilt, OzeSimulationMgr::Get()->GetHumanCount(),
                           OzeRulesMgr::Get()->DetermineInitialObservee());
    OzeEffectsMgr::Get()->ReadBin(in); // which fills what the message has built
    OzeSimulationMgr::LoadMissionSoundBanks(OzeDataMgr::Get()->GetActiveMission());
}
