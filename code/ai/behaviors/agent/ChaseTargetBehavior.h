#pragma once

#include "code/ai/behaviors/Behavior.h"

class SimHuman;

// Chases a person.
class ChaseTargetBehavior final : public BehaviorOf<BehaviorInfo{.type = 53,
                                                                 .classID = 201,
                                                                 .priority = Behavior::kOutOfAction,
                                                                 .answers = BehaviorInfo::kFixesPace}> {
public:
    explicit ChaseTargetBehavior(std::int32_t target = -1) : mTargetId(target) {}
    BehaviorOutcome ProcessAgent(HumanAI& agent) override;
    void Exchange(BehaviorStream& stream) override;

private:
    const SimHuman* FindTarget(const HumanAI& agent) const;

    float mRetryTimer = 0;
    std::int32_t mTargetId;
};
