#pragma once

#include "code/ai/behaviors/Behavior.h"
#include "common/code/core/BFVector3.h"

// Walks up to a door and opens or closes it.
class UseDoorBehavior final : public BehaviorOf<BehaviorInfo{.type = 61, .classID = 216}> {
public:
    explicit UseDoorBehavior(std::int32_t door = -1) : mDoorId(door) {}
    BehaviorOutcome ProcessAgent(HumanAI& agent) override;
    void Exchange(BehaviorStream& stream) override;

private:
    std::int32_t mDoorId;
    bool mChosen = false;
    BFVector3 mPoint; // part of the door to reach for
};
