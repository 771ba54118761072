#pragma once

#include "code/ai/behaviors/Behavior.h"

// Runs its parts one after another.
class TeamSequenceBehavior final
    : public BehaviorOf<BehaviorInfo{.type = 63, .classID = 218, .answers = BehaviorInfo::kLeavesCrouch}> {
public:
    BehaviorOutcome ProcessTeam(FireTeamAI& team) override
    {
        const bool isDone = mSubList.IsEmpty();
        mSubList.ProcessTeam(team);
        return isDone;
    }
};
