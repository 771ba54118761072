#pragma once

#include "code/ai/behaviors/Behavior.h"
#include "common/code/core/BFVector3.h"

// Fires one shot at a place, for scripts.
class FireAtLocationBehavior final : public BehaviorOf<BehaviorInfo{.type = 48,
                                                                    .classID = 195,
                                                                    .priority = Behavior::kScripted,
                                                                    .answers = BehaviorInfo::kDivertible}> {
public:
    explicit FireAtLocationBehavior(const BFVector3& target = {}, bool usesItem = false)
        : mTarget(target), mUseTrigger(usesItem)
    {
    }
    BehaviorOutcome ProcessAgent(HumanAI& agent) override;
    void Exchange(BehaviorStream& stream) override;

private:
    BFVector3 mTarget;
    std::int32_t mUseTrigger; // nonzero: uses the item instead of the weapon
};
