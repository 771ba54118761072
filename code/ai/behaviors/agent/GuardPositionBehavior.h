#pragma once

#include "code/ai/behaviors/Behavior.h"
#include "common/code/core/BFVector3.h"

// Holds a post and watches a direction. In cover, alternately hides and leans out to fire.
class GuardPositionBehavior final
    : public BehaviorOf<BehaviorInfo{
          .type = 17, .classID = 123, .priority = Behavior::kGuard, .answers = BehaviorInfo::kDivertible}> {
public:
    static constexpr float kForGood = -1;

    static BFRef<GuardPositionBehavior> Watching(const BFVector3& point, float spread);
    void Set(const BFVector3& point, const BFVector3& direction, float spread);
    const BFVector3& GetWatchPoint() const { return mWatchPoint; }
    bool IsFiring() const { return mFiring; } // out of cover, in this frame

    BehaviorOutcome ProcessAgent(HumanAI& agent) override;
    void Exchange(BehaviorStream& stream) override;

    float mEndTime = kForGood; // clock time
    bool mNoNoiseCheck = false, mEndWhenUnaware = false;
    float mGlanceMin = 3, mGlanceMax = 4.5f;

private:
    void Watch(HumanAI& agent) const;
    bool Suppress(HumanAI& agent); // true while suppressing
    void LookForThreats(HumanAI& agent) const;
    void FireFromCover(HumanAI& agent);

    int mState = 0;
    BFVector3 mWatchPoint, mWatchDirection{1, 0, 0};
    float mSpread = 0;
    float mFireTimer = 0, mExposeTimer = 0;
    bool mFiring = false;
    float mThreatCheckTimer = 0;
};
