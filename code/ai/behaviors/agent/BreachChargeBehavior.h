#pragma once

#include "code/ai/behaviors/Behavior.h"
#include "common/code/core/BFVector3.h"

// Places a breaching charge on a door.
class BreachChargeBehavior final : public BehaviorOf<BehaviorInfo{.type = 19, .classID = 155}> {
public:
    explicit BreachChargeBehavior(std::int32_t door = -1, const BFVector3& spot = {})
        : mSpot(spot), mEnabled(door >= 0), mDoorId(door)
    {
    }
    BehaviorOutcome ProcessAgent(HumanAI& agent) override;
    void Exchange(BehaviorStream& stream) override;

private:
    enum Step : std::int32_t { kStart, kPlacing, kPlaced };

    std::int32_t mStep = kStart;
    BFVector3 mSpot;
    bool mEnabled;
    std::int32_t mDoorId;
};
