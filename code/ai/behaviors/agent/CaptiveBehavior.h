#pragma once

#include "code/ai/AgentLink.h"
#include "code/ai/behaviors/Behavior.h"

// A hostage waits with raised hands. Once freed, they follow the squad that freed them.
class CaptiveBehavior final
    : public BehaviorOf<BehaviorInfo{.type = 23, .classID = 136, .answers = BehaviorInfo::kDivertible}> {
public:
    void Free(const HumanAI* rescuer); // null: the rescuer has no agent
    bool IsFreed() const { return mState >= kFreed; }

    BehaviorOutcome ProcessAgent(HumanAI& agent) override;
    void Exchange(BehaviorStream& stream) override;

private:
    enum State : std::int32_t { kStart, kHeld, kFreed, kJoined };

    void Wait(HumanAI& agent);
    void Wander(HumanAI& agent);
    HumanAI* FindLeader() const; // null if nobody is alive to lead
    bool Join(HumanAI& agent);
    static bool EnemyNearby(const HumanAI& agent);

    std::int32_t mState = kStart;
    AgentLink mRescuer;
};
