#pragma once

#include "code/ai/behaviors/Behavior.h"
#include "common/code/core/BFVector3.h"

#include <vector>

// How mercenaries fight: two fire, the others watch or flank the enemies.
class EngageThreatsBehavior final : public BehaviorOf<BehaviorInfo{.type = 55, .classID = 205}> {
public:
    BehaviorOutcome ProcessTeam(FireTeamAI& team) override;
    void Exchange(BehaviorStream& stream) override;

private:
    using Members = std::vector<BFRef<HumanAI>>;
    using Points = std::vector<BFVector3>;

    void Assign(FireTeamAI& team, const Points& threats);
    void KeepFree(); // nobody flanks the enemies for a while
    bool SendIntoCover(HumanAI& member) const;
    void Suppress(HumanAI& member, const BFVector3& centre, const Points& threats) const;
    void Watch(HumanAI& member, const BFVector3& threat) const;
    void FindFlankCover(HumanAI& member, const BFVector3& middle, const BFVector3& centre,
                        const Points& threats) const;

    bool mStarted = false;
    float mTimer = 0, mFreeTimer = 8;
    int mFreeMember = -1;
};
