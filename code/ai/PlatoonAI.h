#pragma once

#include "code/ai/FireTeamAI.h"

// Fire teams that share known threats.
class PlatoonAI : public AIUnit {
public:
    using AIUnit::AIUnit;

    // Returns null unless `team` is the next free index.
    FireTeamAI* AddFireTeam(std::uint32_t platoon, std::uint32_t team, const BFString& name);
    FireTeamAI* GetFireTeam(std::uint32_t team) const;
    void GiveFireTeamRightOfWay(FireTeamAI& team); // the platoon's other teams make way for it
    void SetHoldFire(bool on);
    void ChaseTarget(std::int32_t target);

    void Update() override;
    void Exchange(BehaviorStream& stream) override;

    std::int32_t mCompanyIndex = -1;
    std::vector<BFRef<FireTeamAI>> mFireTeams;
    float mLastShareTime = 0;         // when a threat was last shared
    std::int32_t mLookedAtHuman = -1; // teammate that the player looks at
    float mLookedAtTime = 0;

private:
    void ShareThreats();
    void ShareThreat(const Threat& threat);
    void FollowLook(); // makes a teammate in the player's view step aside
    void StepAside(HumanAI& mate, const HumanAI& player) const;
};
