#pragma once

#include "code/ai/FireTeamAI.h"

// Fire teams that tell each other of threats.
class PlatoonAI : public AIUnit {
public:
    using AIUnit::AIUnit;

    // Null unless the index is the next free one.
    FireTeamAI* AddFireTeam(std::uint32_t platoon, std::uint32_t team, const BFString& name);
    FireTeamAI* GetFireTeam(std::uint32_t team) const;
    void GiveFireTeamRightOfWay(FireTeamAI& team); // before all others of the platoon
    void SetHoldFire(bool on);
    void ChaseTarget(std::int32_t target);

    void Update() override;
    void Exchange(BehaviorStream& stream) override;

    std::int32_t mCompanyIndex = -1;
    std::vector<BFRef<FireTeamAI>> mFireTeams;
    float mLastShareTime = 0;         // of a threat
    std::int32_t mLookedAtHuman = -1; // the mate whom the player looks at, and for how long
    float mLookedAtTime = 0;

private:
    void ShareThreats();
    void ShareThreat(const Threat& threat);
    void FollowLook(); // of the player, at a mate who is in his way
    void StepAside(HumanAI& mate, const HumanAI& player) const;
};
