#pragma once

#include "code/main/FireTeam.h"
#include "common/code/framework/BFGameRulesMgr.h"

#include <array>

// Some fire teams, and the machines that play in it.
class Platoon {
public:
    explicit Platoon(const BFString& name) : mName(name) {}

    const std::vector<FireTeam>& GetFireTeams() const { return mFireTeams; }
    FireTeam* GetFireTeam(std::uint32_t index)
    {
        return index < mFireTeams.size() ? &mFireTeams[index] : nullptr;
    }
    bool AddFireTeam(std::uint32_t index, const BFString& name); // only the next one

    BFString mName;
    std::array<std::uint64_t, kRulesTeamCount> mColumns = {}; // by rules team, a bit for each machine

private:
    std::vector<FireTeam> mFireTeams;
};
