#pragma once

#include "code/ai/behaviors/Behavior.h"
#include "common/code/core/BFVector3.h"

// Fires swaying bursts at a place to keep enemies there in cover.
class SuppressFireBehavior final
    : public BehaviorOf<BehaviorInfo{.type = 7, .classID = 149, .answers = BehaviorInfo::kDivertible}> {
public:
    static BFRef<SuppressFireBehavior> At(const BFVector3& point, float endTime);
    void SetAimPoint(const BFVector3& point);

    BehaviorOutcome ProcessAgent(HumanAI& agent) override;
    void Exchange(BehaviorStream& stream) override;

    float mEndTime = -1; // clock time; below 0: never

private:
    enum Step : std::int32_t { kStart, kFiring, kThrown, kBlocked };

    void ChooseStance(HumanAI& agent) const;
    bool ShouldThrowGrenade(const HumanAI& agent) const;
    void StartBurst(HumanAI& agent);
    void Burst(HumanAI& agent);
    BFVector3 AimPoint(const HumanAI& agent) const; // includes the current sway

    float mBurstStart = 0;
    bool mHasShouted = false; // in this burst, which restarts every frame while the agent kneels down
    std::int32_t mStep = kStart;
    std::int32_t mUsePoint = 0; // 0: fires along mDirection
    float mSwayX = 0, mSwayY = 0, mSwayRateX = 0, mSwayRateY = 0, mBurstLength = 1, mSwayBase = 0;
    BFVector3 mDirection{1, 0, 0}, mAimPoint;
};
