#pragma once

#include "code/ai/behaviors/Behavior.h"
#include "common/code/core/BFVector3.h"

// Uses an object and waits until that is done.
class UseObjectBehavior final : public BehaviorOf<BehaviorInfo{.type = 60,
                                                               .classID = 215,
                                                               .priority = Behavior::kOutOfAction,
                                                               .answers = BehaviorInfo::kLeavesCrouch}> {
public:
    explicit UseObjectBehavior(std::int32_t object = -1, const BFVector3& point = {})
        : mUseValue(object), mPoint(point)
    {
    }
    BehaviorOutcome ProcessAgent(HumanAI& agent) override;
    void Exchange(BehaviorStream& stream) override;

private:
    bool mStarted = false;
    std::int32_t mUseValue; // object ID
    BFVector3 mPoint;       // where the hands reach
};
