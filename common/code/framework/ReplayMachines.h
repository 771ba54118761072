#pragma once

#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeMessageMgr.h"

// Replays are written and played by machines of their own, to which the game speaks as to any other.
constexpr std::uint8_t kRecorderMachine = kMachineCount - 2, kReplayMachine = kMachineCount - 1;

inline bool IsReplayPlaying() // its machine then leads all objects
{
    const BFGameRulesMgr* const rules = BFGameRulesMgr::Get();
    return rules &&
           (rules->GetMachineMask(kPlayersTeam, BFGameRulesMgr::kAuthority) >> kReplayMachine & 1) != 0;
}

// What no other machine has to know, but who watches the replay.
template <class... Values> void TellRecorder(std::uint16_t id, const Values&... values)
{
    const BFGameStateMgr* const state = BFGameStateMgr::Get();
    if (state && state->GetJournalOutputStream()) {
        PostToMachine(kRecorderMachine, id, values...);
    }
}
