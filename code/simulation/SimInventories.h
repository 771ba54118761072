#pragma once

#include "code/simulation/DamageModel.h"
#include "code/simulation/Loadout.h"
#include "code/simulation/PlayerStatistics.h"

#include <array>
#include <vector>

struct CorvaleTeamSlot;
struct UIMissionData;

// What people carry into a mission, and the load-outs of the player's squad.
class SimInventories {
public:
    static constexpr std::size_t kSquadSize = 4;
    struct SquadMember {
        BFString mModelFile, mGameFile, mWeaponFile;
        Loadout mLoadout;
        PlayerStatistics mStatistics;   // of the mission
        std::array<BFString, 4> mDrawn; // what he was given; all else in his load-out the player has chosen
    };

    // Somebody who comes along from one mission to the next: by his name, or a networked player by his slot.
    struct CarriedHuman {
        BFString mName;
        std::uint8_t mSlot = 255;
        DamageModel mDamage;
        std::int16_t mAimLoss = 0; // of an AI's wounds, in percent
        Loadout mLoadout;
        PlayerStatistics mStatistics;
    };

    void CreateInventoryForHuman(std::int32_t human, const BFString& weaponSet); // drawn from the file
    void CreateInventoryFromLoadout(std::int32_t human, const Loadout& loadout);
    void FillLoadoutsFromWeaponSets(const std::array<CorvaleTeamSlot, kSquadSize>& squad);
    void PrepareSquad(const UIMissionData& mission); // which keeps what the player gave it
    void GiveItemToLocalPlayer(const BFString& file, std::uint8_t slot, std::uint32_t configuration);
    SquadMember& GetSquadMember(std::size_t index) { return mSquad.at(index); }
    Loadout& GetSquadLoadout(std::size_t index) { return mSquad.at(index).mLoadout; }

    void SaveCarriedOverHumans(); // before the transition
    // Null when nobody was carried over, or not him.
    const CarriedHuman* FindCarriedHuman(const BFString& name, std::uint8_t slot) const;
    void ForgetCarriedHuman(std::uint8_t slot); // who comes back begins anew

protected:
    SimInventories() = default;
    void ResetSquadStatistics();
    void FillDefaultLoadouts(); // until a mission or the player decides
    void ClearCarriedHumans() { mCarried = {}; }

    void WriteSquad(std::ostream& out) const; // and who was carried over
    void ReadSquad(std::istream& in);
    void WriteSquadModels(std::ostream& out) const;
    void ReadSquadModels(std::istream& in);

private:
    void KeepChoices(std::size_t member, const SquadMember& before, bool keepsDrawn);

    std::array<SquadMember, kSquadSize> mSquad;
    BFString mSquadMission;           // whose squad it is
    std::vector<BFString> mSquadMods; // with which it was armed
    std::array<CarriedHuman, kSquadSize> mCarried;
};
