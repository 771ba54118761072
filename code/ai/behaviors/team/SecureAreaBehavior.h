#pragma once

#include "code/ai/behaviors/Behavior.h"
#include "common/code/core/BFVector3.h"

struct Threat;

// The squad holds its position. Without a player it also turns towards threats.
class SecureAreaBehavior final : public BehaviorOf<BehaviorInfo{.type = 34, .classID = 141}> {
public:
    explicit SecureAreaBehavior(bool toThreats = false) : mToThreats(toThreats) {}
    bool AllowsRegroup() const override { return mToThreats; }
    BehaviorOutcome ProcessTeam(FireTeamAI& team) override;
    void Exchange(BehaviorStream& stream) override;

private:
    bool IsPlayerFarAway(const FireTeamAI& team, const HumanAI& player) const;
    void Remind(const FireTeamAI& team);
    void Start(FireTeamAI& team, const HumanAI* player);
    void Face(FireTeamAI& team, HumanAI& member, const Threat* suppressed, bool mayAdvance) const;

    bool mStarted = false, mToThreats;
    float mReminderTimer = 0, mRegroupTimer = 0;
};
