#pragma once

#include "code/ai/AgentLink.h"
#include "code/ai/behaviors/Behavior.h"
#include "common/code/core/BFVector3.h"

class BFSimRoom;

// Keeps near somebody: in the team's formation, or in his steps.
class FollowBehavior final
    : public BehaviorOf<BehaviorInfo{
          .type = 2, .classID = 122, .answers = BehaviorInfo::kDivertible | BehaviorInfo::kRegroups}> {
public:
    explicit FollowBehavior(const HumanAI* leader = nullptr) : mLeader(leader) {}
    void SetLeader(const HumanAI& leader) { mLeader = AgentLink(&leader); }
    bool HasArrived() const { return mArrived; }

    BehaviorOutcome ProcessAgent(HumanAI& agent) override;

    bool mUseTrail = false;

private:
    bool SpotTooFar(const HumanAI& agent, const HumanAI& leader) const;
    bool ComputeSpot(const HumanAI& agent, const HumanAI& leader);
    void ChoosePace(HumanAI& agent, const HumanAI& leader) const;
    void GoToSpot(HumanAI& agent, const HumanAI& leader);

    AgentLink mLeader;
    bool mArrived = false;  // near enough to him
    float mRepathTimer = 0; // until the spot is chosen anew
    BFVector3 mSpot;
    BFSimRoom* mSpotRoom = nullptr;
};
