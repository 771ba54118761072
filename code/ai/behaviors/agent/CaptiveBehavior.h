#pragma once

#include "code/ai/AgentLink.h"
#include "code/ai/behaviors/Behavior.h"

// A hostage waits with his hands up. Freed, he belongs to the squad that freed him.
class CaptiveBehavior final
    : public BehaviorOf<BehaviorInfo{.type = 23, .classID = 136, .answers = BehaviorInfo::kDivertible}> {
public:
    void Free(const HumanAI* rescuer); // null: somebody whom nobody leads
    bool IsFreed() const { return mState >= kFreed; }

    BehaviorOutcome ProcessAgent(HumanAI& agent) override;
    void Exchange(BehaviorStream& stream) override;

private:
    enum State : std::int32_t { kStart, kHeld, kFreed, kJoined };

    void Wait(HumanAI& agent);
    void Wander(HumanAI& agent);
    HumanAI* FindLeader() const; // null: nobody lives who could
    bool Join(HumanAI& agent);
    static bool EnemyNearby(const HumanAI& agent);

    std::int32_t mState = kStart;
    AgentLink mRescuer;
};
