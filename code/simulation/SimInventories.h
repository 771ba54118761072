#pragma once

#include "code/simulation/Loadout.h"
#include "code/simulation/PlayerStatistics.h"

#include <array>

class MissionFile;

// What people carry into a mission, and the load-outs of the player's squad.
class SimInventories {
public:
    static constexpr std::size_t kSquadSize = 4;
    struct SquadMember {
        BFString mModelFile, mGameFile, mWeaponFile;
        Loadout mLoadout;
        PlayerStatistics mStatistics; // of the mission
    };

    void CreateInventoryForHuman(std::int32_t human, const BFString& weaponSet); // drawn from the file
    void CreateInventoryFromLoadout(std::int32_t human, const Loadout& loadout);
    void FillLoadoutsFromWeaponSets(const MissionFile& mission);
    SquadMember& GetSquadMember(std::size_t index) { return mSquad.at(index); }
    Loadout& GetSquadLoadout(std::size_t index) { return mSquad.at(index).mLoadout; }

protected:
    SimInventories() = default;
    void ResetSquadStatistics();

private:
    std::array<SquadMember, kSquadSize> mSquad;
};
