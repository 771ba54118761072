#pragma once

#include "code/simulation/SimPeople.h"

class MissionFile;
class SetupFileCompanyEntry;
class SetupFilePlatoonEntry;
class SetupFileTeamEntry;
class SetupObjectLists;
struct UnitPlace;

// Turns the order of command that a mission describes into people. Only the authority creates; every other
// machine hears of it by messages. What creates answers the new index, or -1.
class SimTeams : public SimPeople {
public:
    int CreateCompany(const SetupFileCompanyEntry& entry, const SetupObjectLists& lists);
    int CreatePlatoon(const SetupFilePlatoonEntry& entry, const SetupObjectLists& lists,
                      std::uint32_t company);
    int CreateTeam(const SetupFileTeamEntry& entry, const SetupObjectLists& lists, std::uint32_t company,
                   std::uint32_t platoon, bool isLedByAI);
    void CreateMissionSpecificCompanies(const SetupObjectLists& lists);
    bool CreatePlayerControlledTeam(UnitPlace& place, bool isFriendly); // fills what the place lacks

    // In SimTeamsPlayers.cpp.
    void CreateCorvaleTeamSinglePlayer(const MissionFile& mission, const UnitPlace& place); // the squad
    void AddSecondPlayer(); // whom a split screen needs, but not the loaded game of one without a squad
    std::int32_t CreatePlayerHuman(std::uint8_t slot, const SetupPosition& start, const UnitPlace& place,
                                   std::uint32_t member);
    // One for each player of a mask of slots; or they are only told that they may come in.
    void CreateTeamPlayerSide(std::uint64_t slots, const UnitPlace& place, std::int32_t side,
                              bool isAnnounced);

protected:
    SimTeams() = default;

private:
    void CreateSquadMember(const MissionFile& mission, const UnitPlace& place, std::size_t member,
                           const SetupPosition& start);
    // Drawn from the file, or what he had in the last mission.
    static void GiveInventory(std::int32_t human, const BFString& weaponSet, bool bringsOwnItems);
};
