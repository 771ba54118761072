#include "code/sound/Announcer.h"

#include "code/main/OzeStateMgr.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/sound/MissionSounds.h"
#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/sound/SndMgr.h"

namespace {

struct Words { // one for each side
    const char *corvale, *mercenaries;
};

// Indexed by whether the announcement is about the player's own team.
constexpr Words kFlagTaken[] = {{"mp_r_24", "mp_r_51"}, {"mp_r_23", "mp_r_50"}},
                kMatchWon[] = {{"mp_r_02", "mp_r_49"}, {"mp_r_01", "mp_r_48"}},
                kFlagCaptured[] = {{"mp_r_26", "mp_r_53"}, {"mp_r_25", "mp_r_52"}};
constexpr Words kFlagReturned = {"mp_r_27", "mp_r_54"};

constexpr Words kObjectiveCues[] = {
    // Indexed by ObjectiveCue.
    {nullptr, "bomb_arming"},
    {"bomb_armed", nullptr},
    {"bomb_disarming", "bomb_disarming"},
    {"bomb_disarmed", "bomb_disarmed"},
    {"bomb_detonated", "bomb_detonated"},
    {"computer_accessed", "computer_securing"},
    {"computer_secured", "computer_secured"},
    {"computer_hacking", "computer_accessed"},
    {"computer_corrupted", "computer_hacked"},
    {"hostage_reached", "hostage_rescuing"},
    {"hostage_rescued", "hostage_rescued"},
    {"hostage_attacking", "hostage_located"},
    {"hostage_kidnapped", "hostage_captured"},
    {"laptop_we_reached", "laptop_they_reached"},
    {"laptop_we_accessed", "laptop_they_accessed"},
    {"laptop_they_reached", "laptop_we_reached"},
    {"laptop_they_accessed", "laptop_we_accessed"},
};

int GetOwnTeam()
{
    return OzeStateMgr::Get()->GetGameInfo().GetTeamOfSlot(GetOwnSlot());
}

const char* Choose(const Words& words) // null: none for the player's side
{
    const int team = GetOwnTeam();
    return team == OzeGameInfo::kCorvale       ? words.corvale
           : team == OzeGameInfo::kMercenaries ? words.mercenaries
                                               : nullptr;
}

void Announce(const Words& words)
{
    SndMgr* const sounds = SndMgr::Get();
    if (const char* const stream = sounds ? Choose(words) : nullptr) {
        sounds->PlayStream(stream);
    }
}

} // namespace

void PlayTeamAnnouncer(int team)
{
    Announce(kFlagTaken[team == GetOwnTeam()]);
}

void AnnounceMatchWinner()
{
    const OzeGameInfo& game = OzeStateMgr::Get()->GetGameInfo();
    const std::uint64_t waiting = BFGameRulesMgr::Get()->GetSlotMask(kWaitingTeam, BFGameRulesMgr::kOthers);
    if (game.mGameType > OzeGameInfo::kRetrieval || (waiting >> GetOwnSlot() & 1) != 0) {
        return; // there are no two sides, or the player has only watched
    }
    for (const int team : {OzeGameInfo::kCorvale, OzeGameInfo::kMercenaries}) {
        if (game.mTeams[std::size_t(team)].roundsWon > game.GetNumberOfRounds() / 2) {
            Announce(kMatchWon[team == GetOwnTeam()]);
            return;
        }
    }
}

void AnnounceCapture(int team)
{
    Announce(kFlagCaptured[team == GetOwnTeam()]);
}

void AnnounceReturn()
{
    Announce(kFlagReturned);
}

void QueueObjectiveCue(ObjectiveCue cue)
{
    constexpr std::int32_t kTheirsAtBomb = 0x4F0005, kOursAtBomb = 0x4F0006;
    SndMgr* const sounds = SndMgr::Get();
    if (sounds && (cue == ObjectiveCue::BombArming || cue == ObjectiveCue::BombDisarming)) {
        sounds->PlaySound(cue == ObjectiveCue::BombArming ? kTheirsAtBomb : kOursAtBomb);
    }
    const char* const name = sounds ? Choose(kObjectiveCues[int(cue)]) : nullptr;
    const char* const bank = Choose({"morvane", "terrorist"});
    if (const SoundEvent* const event = name ? sounds->FindStreamEventByBank(bank, name) : nullptr) {
        OzeSimulationMgr::Get()->GetSounds().GetSpeech().QueueRadioEvent(*event);
    }
}
