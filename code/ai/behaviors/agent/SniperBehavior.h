#pragma once

#include "code/ai/behaviors/Behavior.h"
#include "code/ai/paths/CoverPlace.h"

class BFGameMessage;
class SniperStep;

// A sniper's post: alternately hides and takes aim, stays when the team moves, and gives up the post after
// too many near misses.
class SniperBehavior final
    : public BehaviorOf<BehaviorInfo{.type = 64,
                                     .classID = 223,
                                     .priority = Behavior::kOutOfAction,
                                     .answers = BehaviorInfo::kLeavesCrouch | BehaviorInfo::kKeepsPost}> {
public:
    bool IsAiming() const { return mStep == kAiming; } // false while hidden or on the way

    BehaviorOutcome ProcessAgent(HumanAI& agent) override;
    void OnRemoved() override;
    void Exchange(BehaviorStream& stream) override;
    void SetTimes(const SniperStep& step);

    CoverPlace mPost;
    float mHideMin = 1, mHideMax = 1, mAimMin = 1, mAimMax = 1, mShotsMin = 1, mShotsMax = 1;
    std::int32_t mMaxNearMisses = 10;
    std::int32_t mLean = 0; // 0 none, 1 left, 2 right

private:
    enum Step { kStart, kWalking, kHidden, kAiming };

    void RecallTimes();
    void Listen(const HumanAI& agent);
    void OnShot(const BFGameMessage& message);
    void Hide();
    void Aim(HumanAI& agent) const;

    int mStep = kStart;
    float mTimer = 0;
    std::int32_t mCycles = 0, mNearMisses = 0;
    std::int32_t mHuman = -1; // the sniper's human while listening for near misses, else -1
};
