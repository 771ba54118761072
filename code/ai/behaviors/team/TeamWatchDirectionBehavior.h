#pragma once

#include "code/ai/behaviors/Behavior.h"
#include "code/ai/behaviors/team/BlastEscape.h"
#include "common/code/core/BFVector3.h"

#include <optional>

class SimProjectile;

// Members in the path of a grenade take cover from it. The player's squad runs from where it will land.
class TeamWatchDirectionBehavior final : public BehaviorOf<BehaviorInfo{.type = 31, .classID = 161}> {
public:
    TeamWatchDirectionBehavior() = default;
    TeamWatchDirectionBehavior(const BFVector3& threat, const BFVector3& direction, const BFVector3& line,
                               float endTime)
        : mThreatPoint(threat), mDirection(direction), mLinePoint(line), mEndTime(endTime)
    {
    }
    static BFRef<TeamWatchDirectionBehavior> From(const SimProjectile& grenade, float endTime);
    static float GetSafeTime(const SimProjectile& grenade); // right after the blast
    // Returns a live grenade near the player's squad, or null. With a goal, only a grenade that can hurt
    // members who go there now. Null for other teams, which only take cover.
    static const SimProjectile* FindThreat(const FireTeamAI& team,
                                           const std::optional<BFVector3>& goal = std::nullopt);

    BehaviorOutcome ProcessTeam(FireTeamAI& team) override;
    void Exchange(BehaviorStream& stream) override;

private:
    bool IsInTheWay(const BFVector3& point) const;
    bool MayWalkIntoIt(const HumanAI& member) const;
    bool IsWarned(const HumanAI& member) const;
    void Warn(HumanAI& member) const;
    void SendNextAway(const FireTeamAI& team);

    BFVector3 mThreatPoint, mDirection, mLinePoint;
    float mEndTime = 0;
    bool mStarted = false;
    BlastEscape mEscape; // not saved
};
