#pragma once

#include "code/ai/behaviors/Behavior.h"
#include "common/code/core/BFString.h"

// A setting that a plan changes for one agent or its team.
struct AISetting {
    enum Kind : std::int32_t {
        kCombatRules = 1,
        kMovementRules,
        kPace,
        kStance,
        kAlertness,
        kWeapon,
        kAIOff = 8,
        kGrenades,
        kDisengage,
        kSurrender,
        kOrderMode = 14,
        kFormationHold,
        kWayRank
    };
    bool Apply(HumanAI& agent) const; // true if nothing had to change

    std::int32_t mSetting = 0, mValue = 0;
    bool mLock = false; // the agent's own decisions no longer change it
    BFString mLabel = "X";
};

class SettingBehavior final : public BehaviorOf<BehaviorInfo{.type = 52, .classID = 200}> {
public:
    explicit SettingBehavior(std::int32_t setting = 0, std::int32_t value = 0, bool locks = false)
        : mWish{setting, value, locks}
    {
    }
    BehaviorOutcome ProcessAgent(HumanAI& agent) override { return mWish.Apply(agent); }
    void Exchange(BehaviorStream& stream) override;

private:
    AISetting mWish;
};
