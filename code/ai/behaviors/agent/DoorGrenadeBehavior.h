#pragma once

#include "code/ai/behaviors/Behavior.h"
#include "common/code/core/BFString.h"
#include "common/code/core/BFVector3.h"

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
    enum Step : std::int32_t { kStart, kStepping, kWaiting, kAiming, kThrowing, kRecovering };

    void Prepare(HumanAI& agent);
    bool IsDoorway() const; // open
    void Throw(HumanAI& agent);

    std::int32_t mStep = kStart;
    BFVector3 mDoorPoint, mStandPoint, mDirection{1, 0, 0};
    bool mLeanLeft = false;
    std::int32_t mThrowStyle; // as HumanAIInventory::ItemKind
    std::int32_t mDoorId;
    float mTimer = 0;
    BFString mPortalName;
};
