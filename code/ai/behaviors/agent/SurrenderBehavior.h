#pragma once

#include "code/ai/AgentLink.h"
#include "code/ai/behaviors/Behavior.h"

// The agent has surrendered, and stays in place until led away.
class SurrenderBehavior final
    : public BehaviorOf<BehaviorInfo{
          .type = 24, .classID = 137, .answers = BehaviorInfo::kDivertible | BehaviorInfo::kRegroups}> {
public:
    void LeadAway(const HumanAI& agent, const HumanAI& leader);

    BehaviorOutcome ProcessAgent(HumanAI& agent) override;
    void Exchange(BehaviorStream& stream) override;

private:
    enum State : std::int32_t { kStart, kSurrendered, kLed };

    void Follow(HumanAI& agent);

    std::int32_t mState = kStart;
    AgentLink mLeader, mNewLeader;
};
