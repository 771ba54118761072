#pragma once

#include "code/ai/behaviors/Behavior.h"

struct BFSimLadder;

// Waits until the ladder is free, steps up to it and climbs.
class ClimbLadderBehavior final
    : public BehaviorOf<BehaviorInfo{.type = 46, .classID = 192, .answers = BehaviorInfo::kLeavesCrouch}> {
public:
    explicit ClimbLadderBehavior(BFSimLadder* ladder = nullptr) : mLadder(ladder) {}
    static BFRef<ClimbLadderBehavior> Off(bool goesUp); // leaves the current ladder
    BehaviorOutcome ProcessAgent(HumanAI& agent) override;
    void Exchange(BehaviorStream& stream) override;

private:
    enum State : std::int32_t { kWaiting, kApproaching, kClimbing };

    void Approach(HumanAI& agent);

    std::int32_t mState = kWaiting;
    bool mGoingUp = true;
    BFSimLadder* mLadder;
};
