#include "code/sound/MissionBanks.h"

#include "code/data/MissionFile.h"
#include "code/main/OzeDataMgr.h"
#include "code/sound/Speakers.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/sound/SndMgr.h"

std::string GetBankPrefix(std::string_view map)
{
    std::string prefix(map.substr(0, map.find_first_of("_.")));
    if (prefix == "mpcl" && map.size() > 6) {
        prefix = std::string("mp").append(map.substr(5, 2));
    }
    return prefix == "tr"                                        ? "mp02"
           : prefix == "mp03" && map.find("bunkers") == map.npos ? "mp05"
           : prefix == "mp"                                      ? "mp08"
                                                                 : prefix;
}

void LoadMissionBanks()
{
    SndMgr* const sounds = SndMgr::Get();
    if (!sounds || !sounds->IsUp()) {
        return;
    }
    ConnectSpeakers(*sounds);
    sounds->SetMissionName(OzeDataMgr::Get()->GetActiveMission().GetKey());
    // Loaded completely, as scripts and placed sounds may use any event.
    static constexpr const char* kBanks[] = {"Bullet_FX", "Doors",    "Explosions_mono", "Footsteps",
                                             "Objects",   "Virus_fx", "Weapons_mono"};
    static constexpr const char* kFlatBanks[] = {"Avatar_mono", "Avatar_st", "Footsteps_2D",
                                                 "Weapons_mono_2D"};
    const auto load = [sounds](const char* name, bool isFlat) { sounds->LoadBank(name, true, isFlat); };
    for (const char* const name : kBanks) {
        load(name, false);
    }
    for (const char* const name : kFlatBanks) {
        load(name, true);
    }
    if (sounds->HasHighQuality()) {
        load("Havok", false);
    }
    const BFGameStateMgr& state = *BFGameStateMgr::Get();
    if (state.IsMultiplayer()) {
        load("mp_sndfx", true);
        load("mp_death", false);
    }
    sounds->LoadBanksNamed(GetBankPrefix(state.GetMapFile()));
}
