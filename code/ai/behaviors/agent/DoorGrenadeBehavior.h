#pragma once

#include "code/ai/behaviors/Behavior.h"
#include "code/ai/behaviors/agent/ThrowAim.h"
#include "common/code/core/BFString.h"
#include "common/code/core/BFVector3.h"

#include <vector>

class GrenadeRisk;

// Waits beside a doorway and throws a grenade through it as soon as it is open.
class DoorGrenadeBehavior final
    : public BehaviorOf<BehaviorInfo{.type = 20, .classID = 150, .answers = BehaviorInfo::kLeavesCrouch}> {
public:
    explicit DoorGrenadeBehavior(std::int32_t door = -1, const BFString& portal = {},
                                 const BFVector3& stand = {}, int grenade = 2)
        : mStandPoint(stand), mThrowStyle(grenade), mDoorId(door), mPortalName(portal)
    {
    }
    BehaviorOutcome ProcessAgent(HumanAI& agent) override;
    void Exchange(BehaviorStream& stream) override;

private:
    enum Step : std::int32_t { kStart, kStepping, kWaiting, kSwinging, kThrowing, kRecovering };

    bool IsDoorway() const; // false while the door is closed
    void Pose(HumanAI& agent, const BFVector3& way) const;
    void LeanOut(HumanAI& agent, const BFVector3& way) const;
    bool StepBeside(HumanAI& agent) const;
    void AwaitDoorway(HumanAI& agent, const BFVector3& way);
    std::vector<BFVector3> FindTargets(const HumanAI& agent, const BFVector3& way) const;
    BFVector3 GetAside() const; // direction from the doorway to the thrower's place
    bool FliesIn(const HumanAI& agent, const BFVector3& way) const;
    void StepBack(const BFVector3& way, float time);
    static bool PassOn(const HumanAI& agent);
    bool IsLeafInTheAir() const;
    bool MayLeafStopThrow() const;
    bool HasWaited() const;
    bool TakeAim(HumanAI& agent, const BFVector3& way);
    void SkipHarmfulTargets(const GrenadeRisk& risk);
    bool FindThrow(const HumanAI& agent, const GrenadeRisk& risk, bool isMateBefore, bool isStunOnly);
    void FindOtherMeans(const HumanAI& agent, const BFVector3& way, bool isMateBefore);
    static void Announce(const HumanAI& agent);
    static void Refuse(const HumanAI& agent);

    std::int32_t mStep = kStart;
    BFVector3 mDoorPoint, mStandPoint, mDirection{1, 0, 0};
    std::int32_t mThrowStyle; // a HumanAIInventory::ItemKind
    std::int32_t mDoorId;
    float mTimer = 0;
    BFString mPortalName;
    ThrowAim mAim;
    std::vector<BFVector3> mTargets;                 // targets not tried yet, the best one last
    std::size_t mPostponedCount = 0;                 // targets tried last, as the door may stop the throw
    bool mWaitsForEnemy = false;                     // an enemy might stop the grenade close to friends
    bool mIsWayBlocked = false, mHasFreeWay = false; // for targets where the blast spares friends
    bool mStepsOut = false;                          // an open door, a teammate or the wall is in the way
};
