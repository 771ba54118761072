#pragma once

#include "code/ai/behaviors/Behavior.h"
#include "common/code/core/BFVector3.h"

// Walks up to a door and operates it: he opens or shuts it.
class UseDoorBehavior final : public BehaviorOf<BehaviorInfo{.type = 61, .classID = 216}> {
public:
    explicit UseDoorBehavior(std::int32_t door = -1) : mDoorId(door) {}
    BehaviorOutcome ProcessAgent(HumanAI& agent) override;
    void Exchange(BehaviorStream& stream) override;

private:
    std::int32_t mDoorId;
    bool mChosen = false;
    BFVector3 mPoint; // of the door that he reaches for
};
