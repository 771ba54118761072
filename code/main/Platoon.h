#pragma once

#include "code/main/FireTeam.h"
#include "common/code/framework/BFGameRulesMgr.h"

#include <array>

// A group of fire teams, and the machines whose players belong to it.
class Platoon {
public:
    explicit Platoon(const BFString& name) : mName(name) {}

    const std::vector<FireTeam>& GetFireTeams() const { return mFireTeams; }
    FireTeam* GetFireTeam(std::uint32_t index)
    {
        return index < mFireTeams.size() ? &mFireTeams[index] : nullptr;
    }
    bool AddFireTeam(std::uint32_t index, const BFString& name); // index must be the next free one

    BFString mName;
    std::array<std::uint64_t, kRulesTeamCount> mColumns = {}; // per rules team, one bit for each machine

private:
    std::vector<FireTeam> mFireTeams;
};
