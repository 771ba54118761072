#pragma once

#include "code/simulation/DamageModel.h"
#include "code/simulation/Loadout.h"
#include "code/simulation/PlayerStatistics.h"

#include <array>
#include <vector>

struct CorvaleTeamSlot;
struct UIMissionData;

// The inventories with which people start a mission, and the load-outs of the player's squad.
class SimInventories {
public:
    static constexpr std::size_t kSquadSize = 4;
    struct SquadMember {
        BFString mModelFile, mGameFile, mWeaponFile;
        Loadout mLoadout;
        PlayerStatistics mStatistics;   // counted during this mission
        std::array<BFString, 4> mDrawn; // drawn at random; other files in mLoadout are the player's choice
    };

    // A squad member's state, carried over to the next mission. Multiplayer games find it by player slot,
    // others by name and squad index.
    struct CarriedHuman {
        BFString mName;
        std::uint8_t mSlot = 255;
        DamageModel mDamage;
        std::int16_t mAimLoss = 0; // percent, caused by wounds; AI only
        Loadout mLoadout;
        PlayerStatistics mStatistics;
    };

    void CreateInventoryForHuman(std::int32_t human, const BFString& weaponSet); // drawn at random
    void CreateInventoryFromLoadout(std::int32_t human, const Loadout& loadout);
    void FillLoadoutsFromWeaponSets(const std::array<CorvaleTeamSlot, kSquadSize>& squad);
    void PrepareSquad(const UIMissionData& mission); // keeps the player's choices if the mission is the same
    void GiveItemToLocalPlayer(const BFString& file, std::uint8_t slot, std::uint32_t configuration);
    SquadMember& GetSquadMember(std::size_t index) { return mSquad.at(index); }
    Loadout& GetSquadLoadout(std::size_t index) { return mSquad.at(index).mLoadout; }

    void SaveCarriedOverHumans(); // before the transition to the next mission
    // Null if this person was not carried over.
    const CarriedHuman* FindCarriedHuman(const BFString& name, std::uint8_t slot, std::uint32_t member) const;
    void ForgetCarriedHuman(std::uint8_t slot); // a player who respawns starts afresh

protected:
    SimInventories() = default;
    void ResetSquadStatistics();
    void FillDefaultLoadouts(); // used until a mission or the player sets others
    void ClearCarriedHumans() { mCarried = {}; }

    void WriteSquad(std::ostream& out) const; // includes the people carried over
    void ReadSquad(std::istream& in);
    void WriteSquadModels(std::ostream& out) const;
    void ReadSquadModels(std::istream& in);

private:
    void KeepChoices(std::size_t member, const SquadMember& before, bool keepsDrawn);

    std::array<SquadMember, kSquadSize> mSquad;
    BFString mSquadMission;           // the mission that the squad was prepared for
    std::vector<BFString> mSquadMods; // the mods active at that time
    std::array<CarriedHuman, kSquadSize> mCarried;
};
