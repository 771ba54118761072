#pragma once

#include "code/data/ItemData.h"
#include "code/main/OzeStateMgr.h"

#include <bit>

// Player slots as bits of a number: two for each machine, 36 in all.
constexpr int CountBits36(std::uint64_t slots)
{
    return std::popcount(slots & 0xFFFFFFFFF);
}

// The machines to which they belong, one bit each.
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

// The bit that an item must have to be used in that kind of match. All of them for an unknown kind.
constexpr std::uint32_t GetMultiplayerModeBit(std::uint32_t gameType)
{
    return gameType <= kTerroristHunt ? mpTeamAdversarial << gameType : 0xFF00;
}
