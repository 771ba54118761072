#pragma once

#include "code/ai/behaviors/Behavior.h"

// Restarts the team's plan, which also removes this behaviour.
class RestartPlanBehavior final : public BehaviorOf<BehaviorInfo{.type = 42, .classID = 139}> {
public:
    explicit RestartPlanBehavior(std::int32_t plan = -1) : mPlanKey(plan) {}
    BehaviorOutcome ProcessTeam(FireTeamAI& team) override;
    void Exchange(BehaviorStream& stream) override;

private:
    std::int32_t mPlanKey; // the plan's VeskId
};
