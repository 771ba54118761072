#pragma once

#include "code/ai/behaviors/Behavior.h"

// Gives one member a behaviour and waits until it has ended.
class HandOverBehavior final : public BehaviorOf<BehaviorInfo{.type = 58, .classID = 208}> {
public:
    HandOverBehavior() = default;
    HandOverBehavior(std::int32_t human, BFRef<Behavior> behavior)
        : mMemberId(human), mHeld(std::move(behavior))
    {
    }
    BehaviorOutcome ProcessTeam(FireTeamAI& team) override;
    void Exchange(BehaviorStream& stream) override;

private:
    std::int32_t mState = 0; // 1: handed over
    std::int32_t mMemberId = -1;
    BFRef<Behavior> mHeld;
};
