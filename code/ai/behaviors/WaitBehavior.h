#pragma once

#include "code/ai/behaviors/Behavior.h"

// Waits for some time. Works for teams and agents.
class WaitBehavior final : public BehaviorOf<BehaviorInfo{.type = 16, .classID = 121}> {
public:
    explicit WaitBehavior(float duration = 20) : mDuration(duration) {}
    BehaviorOutcome ProcessTeam(FireTeamAI&) override { return IsOver(); }
    BehaviorOutcome ProcessAgent(HumanAI&) override { return IsOver(); }
    void Exchange(BehaviorStream& stream) override;

private:
    bool IsOver();

    float mDuration, mStartTime = -1;
};
