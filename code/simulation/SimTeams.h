#pragma once

#include "common/code/core/BFString.h"
#include "common/code/core/BFVector3.h"

#include <array>

class ActorData;
class MissionFile;
class SetupFileActorEntry;
class SetupFileCompanyEntry;
class SetupFilePlatoonEntry;
class SetupFileTeamEntry;
class SetupObjectLists;
class SimHuman;
struct UnitPlace;

// Turns the order of command that a mission describes into people. Only the authority creates; every other
// machine hears of it by messages. What creates answers the new index, or -1.
class SimTeams {
public:
    int CreateCompany(const SetupFileCompanyEntry& entry, const SetupObjectLists& lists);
    int CreatePlatoon(const SetupFilePlatoonEntry& entry, const SetupObjectLists& lists,
                      std::uint32_t company);
    int CreateTeam(const SetupFileTeamEntry& entry, const SetupObjectLists& lists, std::uint32_t company,
                   std::uint32_t platoon, bool isLedByAI);
    void CreateMissionSpecificCompanies(const SetupObjectLists& lists);
    bool CreatePlayerControlledTeam(UnitPlace& place, bool isFriendly); // fills what the place lacks
    void CreateCorvaleTeamSinglePlayer(const MissionFile& mission, const UnitPlace& place);

    struct Post { // in the order of command, and who leads the one there
        std::uint32_t company, platoon, fireTeam, member;
        std::uint8_t machine, playerSlot;
    };
    std::int32_t CreateHuman(const SetupFileActorEntry& entry, const Post& post); // an object's id
    void FindHumanStartLocationInsertionZone(BFVector3& position, float& heading, std::int32_t side);
    int DeterminePlayer(const SimHuman* human) const; // 0 or 1 of this machine; 255: neither

protected:
    SimTeams() = default;
    void BuildInsertionZoneDrawTable();

private:
    static constexpr int kNone = -1;

    std::array<int, 16> mInsertionZones{}; // in the order in which they are drawn
    std::size_t mNextInsertionZone = 0;
};
