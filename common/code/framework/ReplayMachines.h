#pragma once

#include "common/code/framework/BFGameRulesMgr.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/framework/OzeMessageMgr.h"

// Simulated machines that record and play replays. The game exchanges messages with them as with any other.
constexpr std::uint8_t kRecorderMachine = kMachineCount - 2, kReplayMachine = kMachineCount - 1;

inline bool IsReplayPlaying() // kReplayMachine then owns all objects
{
    const BFGameRulesMgr* const rules = BFGameRulesMgr::Get();
    return rules &&
           (rules->GetMachineMask(kPlayersTeam, BFGameRulesMgr::kAuthority) >> kReplayMachine & 1) != 0;
}

// Sends the recorder a message that only viewers of the replay need.
template <class... Values> void TellRecorder(std::uint16_t id, const Values&... values)
{
    const BFGameStateMgr* const state = BFGameStateMgr::Get();
    if (state && state->GetJournalOutputStream()) {
        PostToMachine(kRecorderMachine, id, values...);
    }
}
