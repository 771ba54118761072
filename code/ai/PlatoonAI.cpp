#include "code/ai/PlatoonAI.h"

#include <algorithm>

FireTeamAI* PlatoonAI::AddFireTeam(std::uint32_t platoon, std::uint32_t team, const BFString& name)
{
    if (team != mFireTeams.size()) {
        return nullptr;
    }
    mFireTeams.push_back(BFRef<FireTeamAI>::Take(new FireTeamAI(name)));
    FireTeamAI& made = *mFireTeams.back();
    made.mIndex = std::int32_t(team);
    made.mPlatoonIndex = std::int32_t(platoon);
    made.mCompanyIndex = mCompanyIndex;
    return &made;
}

FireTeamAI* PlatoonAI::GetFireTeam(std::uint32_t team) const
{
    return team < mFireTeams.size() ? mFireTeams[team].Get() : nullptr;
}

void PlatoonAI::GiveFireTeamRightOfWay(FireTeamAI& team)
{
    std::int32_t lowest = team.mSerial;
    for (const BFRef<FireTeamAI>& other : mFireTeams) {
        lowest = std::min(lowest, other->mSerial);
    }
    for (const BFRef<FireTeamAI>& other : mFireTeams) {
        other->mSerial += 1 - lowest;
    }
    team.mSerial = 0;
}

void PlatoonAI::Update()
{
    if (!mEnabled) {
        return;
    }
    for (std::size_t i = 0; i < mFireTeams.size(); ++i) { // by index: scripts may add teams meanwhile
        const BFRef<FireTeamAI> team = mFireTeams[i];
        team->Update();
    }
}
