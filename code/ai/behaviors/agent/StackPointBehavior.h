#pragma once

#include "code/ai/behaviors/Behavior.h"
#include "common/code/core/BFVector3.h"

// One member checks an opening: steps beside it, looks in and reports.
class StackPointBehavior final
    : public BehaviorOf<BehaviorInfo{.type = 51, .classID = 199, .answers = BehaviorInfo::kLeavesCrouch}> {
public:
    explicit StackPointBehavior(const BFVector3& point = {}, float heading = 0)
        : mPoint(point), mHeading(heading), mHeadingDir(DirectionFromAngles(heading))
    {
    }
    BehaviorOutcome ProcessAgent(HumanAI& agent) override;
    void Exchange(BehaviorStream& stream) override;

private:
    enum Step : std::int32_t { kStart, kWalking, kTurning, kLooking, kSignalling, kReporting };

    bool Place(HumanAI& agent); // false if there is nothing to do
    BFVector3 FindStandPoint(const HumanAI& agent) const;
    static bool IsTaken(const HumanAI& agent, const BFVector3& point);
    void Report(HumanAI& agent);
    BehaviorOutcome Finish(HumanAI& agent) const;

    std::int32_t mStep = kStart;
    BFVector3 mPoint;
    float mHeading;
    BFVector3 mHeadingDir, mFaceDir;
    BFVector3 mStand; // place beside the opening
    float mTimer = 0, mTurnTimer = 0;
    std::uint8_t mReserved = 0; // unused, but saved
    bool mStanceSet = false, mHandSignal = false;
};
