#pragma once

#include "code/ai/behaviors/Behavior.h"
#include "common/code/core/BFVector3.h"

// The leader walks to a point and the others follow.
class TeamLocationBehavior final : public BehaviorOf<BehaviorInfo{.type = 26, .classID = 120}> {
public:
    explicit TeamLocationBehavior(const BFVector3& location = {}) : mLocation(location) {}
    BehaviorOutcome ProcessTeam(FireTeamAI& team) override;
    void Exchange(BehaviorStream& stream) override;

    bool mAlertOnArrival = false; // the members crouch there

private:
    bool GoesOn(const FireTeamAI& team) const;
    void GetReady(FireTeamAI& team) const;
    static bool KeepsLeader(const FireTeamAI& team);
    bool Start(FireTeamAI& team); // false if the point is in no room
    void GiveFollowers(FireTeamAI& team, const HumanAI& leader) const;
    bool HasArrived(const FireTeamAI& team) const;
    bool LeaderNear(const FireTeamAI& team) const;
    void ApplyTeamStances(FireTeamAI& team, const HumanAI* player) const;

    BFVector3 mLocation;
    bool mStarted = false;
    float mLeaderNearTime = 0; // seconds that the leader has been near the location
    int mEngagementCopy = 0, mSecondaryCopy = 0, mAlertCopy = 0; // the team's modes at the start
};
