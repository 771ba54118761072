#pragma once

#include "code/simulation/SimPeople.h"

class MissionFile;
class SetupFileCompanyEntry;
class SetupFilePlatoonEntry;
class SetupFileTeamEntry;
class SetupObjectLists;
struct UnitPlace;

// Creates a mission's companies, platoons and teams with their people. Only the authority may do so; its
// messages inform the other machines. Functions that return an int return the new index, or -1.
class SimTeams : public SimPeople {
public:
    int CreateCompany(const SetupFileCompanyEntry& entry, const SetupObjectLists& lists);
    int CreatePlatoon(const SetupFilePlatoonEntry& entry, const SetupObjectLists& lists,
                      std::uint32_t company);
    int CreateTeam(const SetupFileTeamEntry& entry, const SetupObjectLists& lists, std::uint32_t company,
                   std::uint32_t platoon, bool isLedByAI);
    void CreateMissionSpecificCompanies(const SetupObjectLists& lists);
    bool CreatePlayerControlledTeam(UnitPlace& place, bool isFriendly); // fills in the indices of place

    // In SimTeamsPlayers.cpp.
    void CreateCorvaleTeamSinglePlayer(const MissionFile& mission, const UnitPlace& place);
    void AddSecondPlayer(); // lets a lone player's saved game continue on a split screen
    std::int32_t CreatePlayerHuman(std::uint8_t slot, const SetupPosition& start, const UnitPlace& place,
                                   std::uint32_t member);
    // Creates a human for each player in the mask of slots. With `isAnnounced`, it only lets them respawn.
    void CreateTeamPlayerSide(std::uint64_t slots, const UnitPlace& place, std::int32_t side,
                              bool isAnnounced);

protected:
    SimTeams() = default;

private:
    void CreateSquadMember(const MissionFile& mission, const UnitPlace& place, std::size_t member,
                           const SetupPosition& start);
    // Gives items drawn at random from the weapon set, or those carried over from the last mission.
    static void GiveInventory(std::int32_t human, const BFString& weaponSet, bool bringsOwnItems);
};
