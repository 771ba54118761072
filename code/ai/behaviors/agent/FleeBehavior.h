#pragma once

#include "code/ai/AgentLink.h"
#include "code/ai/behaviors/Behavior.h"
#include "common/code/core/BFVector3.h"

struct CoverPlace;

// Runs from somebody into cover, and fires back by turns.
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
    bool Start(HumanAI& agent); // false when he can't do better than stay
    CoverPlace FindCover(const HumanAI& agent) const;

    BFVector3 mFrom;
    std::int32_t mWatchId;
    bool mSuppress = true;
    float mTimer = 0, mSavedTurnRate = kBFPi;
    AgentLink mRunner; // who turns quickly meanwhile
};
