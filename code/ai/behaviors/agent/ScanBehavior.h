#pragma once

#include "code/ai/behaviors/Behavior.h"
#include "common/code/core/BFVector3.h"

// Sweeps a sector and fires into it.
class ScanBehavior final
    : public BehaviorOf<BehaviorInfo{.type = 56, .classID = 206, .answers = BehaviorInfo::kDivertible}> {
public:
    static BFRef<ScanBehavior> Over(const BFVector3& direction, float cosHalfAngle);
    void SetSector(const BFVector3& direction, float cosHalfAngle);

    BehaviorOutcome ProcessAgent(HumanAI& agent) override;
    void OnRemoved() override;
    void Exchange(BehaviorStream& stream) override;

    bool mDoneWhenUnready = false, mMayThrow = true, mDoneWhenBlocked = false, mFireWithoutThreat = false;

private:
    void Sweep(HumanAI& agent);
    void ConsiderThrow(HumanAI& agent);
    bool Fire(HumanAI& agent); // true if a friend is in the way

    bool mStarted = false, mTowardSecond = false;
    float mTimer = 0;
    BFVector3 mCentre{1, 0, 0};
    float mCosHalfAngle = 0;
    std::int32_t mOwnerId = -1;
    float mSavedTurnRate = kBFPi;
    BFVector3 mEdgeA, mEdgeB;
};
