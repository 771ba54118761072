#pragma once

#include "common/code/framework/BFGameRulesMgr.h"

// Replays are written and played by machines of their own, to which the game speaks as to any other.
constexpr std::uint8_t kRecorderMachine = kMachineCount - 2, kReplayMachine = kMachineCount - 1;

inline bool IsReplayPlaying() // its machine then leads all objects
{
    const BFGameRulesMgr* const rules = BFGameRulesMgr::Get();
    return rules &&
           (rules->GetMachineMask(kPlayersTeam, BFGameRulesMgr::kAuthority) >> kReplayMachine & 1) != 0;
}
