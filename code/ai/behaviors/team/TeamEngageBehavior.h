#pragma once

#include "code/ai/behaviors/Behavior.h"
#include "common/code/core/BFVector3.h"

// A firefight: all members take cover, then they take turns to guard and to move up.
class TeamEngageBehavior final
    : public BehaviorOf<BehaviorInfo{.type = 37, .classID = 160, .answers = BehaviorInfo::kRegroups}> {
public:
    BehaviorOutcome ProcessTeam(FireTeamAI& team) override;
    void Exchange(BehaviorStream& stream) override;

private:
    enum State : std::int32_t { kStart, kWary, kAlert, kMovingUp };

    void TakeCover(FireTeamAI& team);
    void OpenFire(FireTeamAI& team) const;
    void Guard(FireTeamAI& team);
    void MoveUp(FireTeamAI& team);
    void Advance(HumanAI& member, const BFVector3& point, bool isForReal) const;

    std::int32_t mState = kStart;
    float mNextCycle = 0;
    BFVector3 mStartPoint;
};
