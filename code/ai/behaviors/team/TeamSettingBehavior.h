#pragma once

#include "code/ai/behaviors/agent/SettingBehavior.h"

// Applies a setting to the whole team.
class TeamSettingBehavior final : public BehaviorOf<BehaviorInfo{.type = 41, .classID = 138}> {
public:
    explicit TeamSettingBehavior(std::int32_t setting = 0, std::int32_t value = 0, bool locks = false)
        : mWish{setting, value, locks}
    {
    }
    bool SetsMovementRulesTwo() const
    {
        return mWish.mSetting == AISetting::kMovementRules && mWish.mValue == 2;
    }

    BehaviorOutcome ProcessTeam(FireTeamAI& team) override;
    void Exchange(BehaviorStream& stream) override;

private:
    bool SetMovementRules(FireTeamAI& team) const;
    bool SwitchAI(FireTeamAI& team) const;
    void Disengage(FireTeamAI& team) const;

    AISetting mWish;
};
