#pragma once

#include "code/ai/behaviors/Behavior.h"
#include "common/code/core/BFVector3.h"

// The team takes cover from a point, and one member fires at it.
class TeamSuppressBehavior final : public BehaviorOf<BehaviorInfo{.type = 43, .classID = 163}> {
public:
    TeamSuppressBehavior() = default;
    explicit TeamSuppressBehavior(const BFVector3& point) : mPoint(point), mPointGiven(true) {}
    BehaviorOutcome ProcessTeam(FireTeamAI& team) override;
    void Exchange(BehaviorStream& stream) override;

private:
    enum State : std::int32_t { kStart, kTakingCover, kFiring };

    void StartScan(HumanAI& member) const;
    void TakeCover(FireTeamAI& team) const;

    std::int32_t mState = kStart;
    BFVector3 mPoint;
    bool mPointGiven = false;
    float mTimeLeft = 10;
};
