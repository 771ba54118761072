#pragma once

#include "code/ai/behaviors/Behavior.h"
#include "common/code/core/BFVector3.h"

// Walks up to a door and opens or closes it.
class UseDoorBehavior final : public BehaviorOf<BehaviorInfo{.type = 61, .classID = 216}> {
public:
    enum Goal : std::uint8_t { kToggle, kToOpen, kToClose };

    explicit UseDoorBehavior(std::int32_t door = -1, Goal goal = kToggle) : mDoorId(door), mGoal(goal) {}
    BehaviorOutcome ProcessAgent(HumanAI& agent) override;
    void Exchange(BehaviorStream& stream) override;

private:
    std::int32_t mDoorId;
    Goal mGoal; // the behaviour ends if the door is already in this state
    bool mChosen = false;
    BFVector3 mPoint;  // part of the door to reach for
    float mHeldUp = 0; // seconds for which people have been in the way; not saved
};
