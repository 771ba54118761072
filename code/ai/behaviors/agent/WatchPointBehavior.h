#pragma once

#include "code/ai/behaviors/Behavior.h"
#include "common/code/core/BFString.h"
#include "common/code/core/BFVector3.h"

class BFSimPortal;
class BFSimRoom;

// A member's route while clearing a room. Once inside, they look at the given point.
class WatchPointBehavior final
    : public BehaviorOf<BehaviorInfo{
          .type = 50, .classID = 198, .answers = BehaviorInfo::kFixesPace | BehaviorInfo::kLeavesCrouch}> {
public:
    explicit WatchPointBehavior(const BFVector3& point = {}, const BFString& portal = {})
        : mPoint(point), mPortalName(portal)
    {
    }
    bool HasPassed(const HumanAI& agent) const; // whether the agent has gone through the doorway

    BehaviorOutcome ProcessAgent(HumanAI& agent) override;
    void Exchange(BehaviorStream& stream) override;

private:
    BFVector3 mPoint;
    BFString mPortalName;
    const BFSimRoom* mPointRoom = nullptr;
    const BFSimPortal* mPortal = nullptr;
};
