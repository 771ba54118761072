#pragma once

#include "code/ai/behaviors/Behavior.h"
#include "common/code/core/BFVector3.h"

// Sends the whole team into cover from a point.
class TeamTakeCoverFromBehavior final : public BehaviorOf<BehaviorInfo{.type = 62, .classID = 217}> {
public:
    explicit TeamTakeCoverFromBehavior(const BFVector3& from = {}) : mFrom(from) {}
    BehaviorOutcome ProcessTeam(FireTeamAI& team) override;
    void Exchange(BehaviorStream& stream) override;

private:
    bool mIssued = false;
    BFVector3 mFrom;
};
