#pragma once

#include "code/ai/behaviors/Behavior.h"
#include "common/code/core/BFVector3.h"

// Moves from cover to cover towards a place, until it has gone the maximum distance or sees an enemy.
class AdvanceBehavior final
    : public BehaviorOf<BehaviorInfo{
          .type = 18, .classID = 129, .answers = BehaviorInfo::kDivertible | BehaviorInfo::kRegroups}> {
public:
    explicit AdvanceBehavior(const BFVector3& destination = {}, float most = 15)
        : mDestination(destination), mMaxDistance(most)
    {
    }
    const BFVector3& GetDestination() const { return mDestination; }
    BehaviorOutcome ProcessAgent(HumanAI& agent) override;
    void Exchange(BehaviorStream& stream) override;

private:
    void BuildRoute(HumanAI& agent);
    void ChoosePace(HumanAI& agent);
    void LookAhead(HumanAI& agent);

    bool mStarted = false;
    BFVector3 mDestination;
    std::int32_t mCrouch = 0;
    float mNextLook = 0;
    BFVector3 mLastLookPos;
    bool mLookPending = false;
    float mTravelled = 0, mMaxDistance;
    bool mIgnoreTeamWord = true;
};
