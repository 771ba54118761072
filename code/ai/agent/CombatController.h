#pragma once

#include "code/ai/agent/AgentPools.h"
#include "common/code/core/BFVector3.h"

#include <cstdint>
#include <limits>

class HumanAI;
class OzeSimController;
class SimHuman;

// One fight of an agent, from taking aim to disengaging.
class CombatController : public BFPooledObject<CombatController> {
public:
    static constexpr BFPoolSettings kPool = AgentPool("CombatController");

    explicit CombatController(HumanAI& owner) : mOwner(&owner) {}

    void Reset();                     // also restores the agent's pace
    void SetPaceAfterFight(int pace); // at once if there is none
    void Update();
    bool IsEngaged() const { return mEngaged; }
    bool IsFiring() const { return mEngaged && mState != kOutOfSight; } // also true when about to fire
    void SetTarget(std::int32_t target) { mTargetId = mFought = target; }
    void Start(std::int32_t first);      // fights the greatest threat, or `first` until there is one
    OzeSimController* GetTarget() const; // null if there is none
    bool IsTargetedBy(const SimHuman& target) const;
    BFVector3 ComputeAimPoint();
    void BeginAim();

    bool mEngaged = false;
    bool mAdvance = false; // fires even before facing the target

private:
    enum State { kBegin, kAiming, kSingleShots, kWindUp, kBurst, kStepAside, kOutOfSight, kWaiting };

    void LetGo();
    SimHuman* ChooseTarget();
    bool SeekCover(const SimHuman& target); // true if the agent goes into cover
    void Fight(SimHuman& target);
    bool IsHiding() const;
    void CheckLineOfFire(const SimHuman& target);
    void Step(SimHuman& target);
    void StepAside();
    void BeginEngagement();
    void BeginBurst();
    void ReAim();
    void WaitForAim();
    void FireAimed();
    void FireBurst();
    bool PrefersBursts() const;
    void ChooseAimKind(const SimHuman& target);
    bool IsReadyToFire() const;
    void ApplyAccuracyModifiers();

    HumanAI* mOwner;
    std::int32_t mTargetId = -1; // -1: the agent's greatest threat
    std::int32_t mFought = -1;   // current target
    std::int32_t mFriend = -1;   // stands in the line of fire
    State mState = kBegin;
    float mStateTime = std::numeric_limits<float>::max();
    float mAimDelay = 0, mBurstLength = 0, mWaitTime = 0;
    bool mShotDue = false;
    float mEpisodeStart = -1;
    BFVector3 mAimPoint, mReferencePoint;
    float mReferenceTime = -1;
    int mAimKind = 5; // index of a body point
    float mAimKindTime = -1;
    bool mIsTargetCovered = false; // no part of the body can be hit
    bool mCoverDone = false;
    bool mTargetObscured = false; // smoke hides the target
    bool mPaceForced = false;
    int mSavedPace = 0;
};
