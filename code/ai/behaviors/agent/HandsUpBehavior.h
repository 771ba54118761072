#pragma once

#include "code/ai/behaviors/Behavior.h"

// Raises the hands and takes no further part in the fight.
class HandsUpBehavior final
    : public BehaviorOf<BehaviorInfo{.type = 22, .classID = 135, .priority = Behavior::kOutOfAction}> {
public:
    BehaviorOutcome ProcessAgent(HumanAI& agent) override;
    void Exchange(BehaviorStream& stream) override;

    std::int32_t mState = 0; // 0: not announced yet
    bool mLock = false;

private:
    std::int32_t mReserved[2] = {}; // unused, but saved
};
