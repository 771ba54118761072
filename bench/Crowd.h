/*
 * Builds a mission as XML text, with one company of patrolling teams and, on request, a second one
 * that stands still. The companies share a counter for ids and one for places, so neither repeats.
 * Their teams refer by number to the plans written at the end.
 */
#pragma once

#include <sstream>
#include <string>

constexpr float kUntilCrowdWalks = 15; // seconds; from then on a third of the patrols is always moving

// Ten teams of four patrol in the yard. Optionally, sixteen others stand there like players.
inline std::string DescribeCrowd(bool hasOthers)
{
    constexpr int kRows = 8, kMembers = 4;
    std::ostringstream text;
    text << R"(<MissionFile><VersionNumber>2.5</VersionNumber><Shell><Environment>yard.env</Environment>)"
         << R"(<CorvaleTeam><Actor Slot="0" ModelFile="r_tavrek_01.cms" GameFile="mp_default.cgs" )"
         << R"(WeaponFile="r_tavrek_default.wsf"/></CorvaleTeam></Shell><Engine><Units>)";
    // The id is raised before each use, so units start at 101 and can't collide with zones 1 and 2
    // and plans 3 and 4.
    int id = 100, place = 0;
    const auto addCompany = [&](int teams, const char* data, const char* plan) {
        text << R"(<Company VeskId=")" << ++id << R"(" Allied="0"><PlatoonList><Platoon VeskId=")" << ++id
             << R"(">)";
        for (int member = 0; member < teams * kMembers; ++member, ++place) {
            // Members 0, 4, 8 and so on open a team and, except for the first, close the one
            // before. The last team is closed after the loop, so there must be at least one.
            if (member % kMembers == 0) {
                text << (member > 0 ? "</Team>" : "") << R"(<Team VeskId=")" << ++id << R"(")" << plan << ">";
            }
            // Place 9 is column 1 of row 1, at 2.8;4.2. Even place 55 is inside zone 2, at
            // 10.6;10.2.
            text << R"(<Actor VeskId=")" << ++id << R"("><ActorSpawnData><ActorSpawnData Difficulty="7" )"
                 << data << R"(/></ActorSpawnData><ActorPositions><Position Pos=")"
                 << 1.5f + 1.3f * float(place % kRows) << ";" << 3 + 1.2f * float(place / kRows)
                 << R"(;0;" Facing="0"/></ActorPositions></Actor>)";
        }
        text << "</Team></Platoon></PlatoonList></Company>";
    };
    addCompany(10, R"(ModelFile="e_guard_01.cms" GameFile="guard.cgs" WeaponFile="guard.wsf")",
               R"( Plan="3")");
    if (hasOthers) {
        addCompany(4, R"(ModelFile="r_tavrek_01.cms" GameFile="mp_default.cgs" WeaponFile="guard.wsf")",
                   R"( Plan="4")");
    }
    text
        << R"(</Units><ZoneList><Zone VeskId="1" Type="0" Pos0="12;10;0;" Pos1="13;11;0;" Insertion="1" MPSide="1"/>)"
        << R"(<Zone VeskId="2" Type="0" Pos0="1;2.5;0;" Pos1="12;11;0;"/></ZoneList><PlanList>)"
        << R"(<Plan VeskId="3" Assigned="1"><DefendZone ZoneId="2"/><Patrol/></Plan>)"
        << R"(<Plan VeskId="4" Assigned="1"><ToggleAI Enabled="0"/></Plan></PlanList></Engine></MissionFile>)";
    return text.str();
}
