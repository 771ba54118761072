#pragma once

#include "code/ai/behaviors/Behavior.h"

// Gives up for good.
class HandsUpBehavior final
    : public BehaviorOf<BehaviorInfo{.type = 22, .classID = 135, .priority = Behavior::kOutOfAction}> {
public:
    BehaviorOutcome ProcessAgent(HumanAI& agent) override;
    void Exchange(BehaviorStream& stream) override;

    std::int32_t mState = 0; // 0: nobody has been told yet
    bool mLock = false;

private:
    std::int32_t mReserved[2] = {}; // have a place in the record
};
