#pragma once

#include "code/ai/behaviors/Behavior.h"
#include "code/ai/paths/CoverPlace.h"

// Finds a free cover point, goes there and settles.
class TakeCoverBehavior final
    : public BehaviorOf<BehaviorInfo{
          .type = 8, .classID = 116, .priority = Behavior::kCover, .answers = BehaviorInfo::kInCover}> {
public:
    static BFRef<TakeCoverBehavior> From(const BFVector3& threat, float radius = 10);
    static BFRef<TakeCoverBehavior> At(HumanAI& agent, const CoverPlace& place, int priority = kCover);
    void SetCoverPoint(HumanAI& agent, const CoverPlace& place); // also claims the place
    void SetFrom(const BFVector3& threat);

    BehaviorOutcome ProcessAgent(HumanAI& agent) override;
    void Exchange(BehaviorStream& stream) override;

    float mSearchRadius = 10;
    bool mGuardAfter = false; // watches the threat afterwards

private:
    bool Choose(HumanAI& agent); // false if there is no free cover point
    void Walk(HumanAI& agent);
    BehaviorOutcome Settle(HumanAI& agent);
    void GiveUp(HumanAI& agent) const;

    BFVector3 mFrom; // what to take cover from; if not given, the team's threats
    bool mFromGiven = false;
    CoverPlace mPlace;
    BFVector3 mCoverPosition;
    bool mHasCover = false, mCrouch = false;
    bool mRouteStarted = false;
};
