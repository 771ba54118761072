#pragma once

#include "code/main/SquadLeader.h"

class FireTeamAI;
class SimHuman;

// Passes the player's spoken orders on to the squad.
class HumanSquadLeader final : public SquadLeader {
public:
    static SquadLeader* Find(std::int32_t human); // null without a squad; valid until the next call

    Situation GetSituation() const override;
    bool CanThrow(std::uint8_t grenadeKind) const override;
    bool FindEntryPoint(std::uint32_t& zoneID, std::uint32_t& pointIndex) const override;
    void SetPrimaryOrderMode(int mode) override;
    void SetSecondaryOrderMode(int mode) override;

private:
    HumanSquadLeader(const SimHuman& human, FireTeamAI& team) : mHuman(human), mTeam(team) {}

    const SimHuman& mHuman;
    FireTeamAI& mTeam;
};
