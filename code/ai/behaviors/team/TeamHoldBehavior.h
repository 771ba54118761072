#pragma once

#include "code/ai/behaviors/Behavior.h"
#include "common/code/core/BFVector3.h"

// The team stays where its leader is, for a time or until told otherwise.
class TeamHoldBehavior final : public BehaviorOf<BehaviorInfo{.type = 30, .classID = 127}> {
public:
    static constexpr float kForGood = 0;

    explicit TeamHoldBehavior(float duration = kForGood) : mDuration(duration) {}
    BehaviorOutcome ProcessTeam(FireTeamAI& team) override;
    void Exchange(BehaviorStream& stream) override;

    BFVector3 mHoldPoint;
    bool mReturnIfMoved = false; // goes back to mHoldPoint after straying far
    BFVector3 mFacing;
    float mSpread = kBFPi / 12;
    bool mOrdered = false; // the player wants the team to watch along mFacing

private:
    void Watch(FireTeamAI& team) const;

    float mDuration, mStartTime = 0;
    bool mMembersBusy = false;
};
