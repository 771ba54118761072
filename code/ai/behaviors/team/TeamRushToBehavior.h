#pragma once

#include "code/ai/behaviors/Behavior.h"
#include "common/code/core/BFVector3.h"

// Runs to a noise or a sighting.
class TeamRushToBehavior final
    : public BehaviorOf<BehaviorInfo{.type = 28, .classID = 125, .priority = Behavior::kRush}> {
public:
    explicit TeamRushToBehavior(const BFVector3& target = {}, bool grenadeFirst = false)
        : mTarget(target), mGrenadeFirst(grenadeFirst)
    {
    }
    BehaviorOutcome ProcessTeam(FireTeamAI& team) override;
    void Exchange(BehaviorStream& stream) override;
    bool HasThrowerAhead() const { return mGrenadeFirst; } // true until the grenade is thrown

    BFVector3 mTarget;

private:
    bool Start(FireTeamAI& team);
    bool ThrowsFirst(FireTeamAI& team);

    bool mStarted = false;
    bool mGrenadeFirst;
};
