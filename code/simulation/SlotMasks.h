#pragma once

#include "code/data/ItemData.h"
#include "code/main/OzeStateMgr.h"

#include <bit>

// Masks of player slots: two bits for each machine, 36 in all.
constexpr int CountBits36(std::uint64_t slots)
{
    return std::popcount(slots & 0xFFFFFFFFF);
}

// The machines of these slots, one bit each.
constexpr std::uint32_t PackTwoBitFlags(std::uint64_t slots)
{
    std::uint32_t machines = 0;
    for (std::uint8_t machine = 0; machine < kMachineCount; ++machine) {
        machines |= (slots >> GetSlotOfMachine(machine) & 3) != 0 ? 1u << machine : 0;
    }
    return machines;
}

inline std::uint64_t GetSideMachineMask(std::size_t side)
{
    return PackTwoBitFlags(OzeStateMgr::Get()->GetGameInfo().mTeams.at(side).slots);
}

// The bit that allows an item in this type of match. Unknown types give all bits.
constexpr std::uint32_t GetMultiplayerModeBit(std::uint32_t gameType)
{
    return gameType <= kTerroristHunt ? mpTeamAdversarial << gameType : 0xFF00;
}
