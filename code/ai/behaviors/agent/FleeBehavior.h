#pragma once

#include "code/ai/AgentLink.h"
#include "code/ai/behaviors/Behavior.h"
#include "common/code/core/BFVector3.h"

struct CoverPlace;

// Flees from an enemy into cover, and fires back at intervals.
class FleeBehavior final : public BehaviorOf<BehaviorInfo{.type = 54,
                                                          .classID = 202,
                                                          .priority = Behavior::kOutOfAction,
                                                          .answers = BehaviorInfo::kFixesPace}> {
public:
    explicit FleeBehavior(const BFVector3& from = {}, std::int32_t watched = -1)
        : mFrom(from), mWatchId(watched)
    {
    }
    bool FiresBack() const { return mSuppress; }

    BehaviorOutcome ProcessAgent(HumanAI& agent) override;
    void OnRemoved() override;
    void Exchange(BehaviorStream& stream) override;

private:
    bool Start(HumanAI& agent); // false if there is no better cover
    bool Run(HumanAI& agent);   // false once the agent is in cover
    CoverPlace FindCover(const HumanAI& agent) const;

    BFVector3 mFrom;
    std::int32_t mWatchId;
    bool mSuppress = true;
    float mTimer = 0, mSavedTurnRate = kBFPi;
    AgentLink mRunner; // gets the old turn rate back at the end
};
