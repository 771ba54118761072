#pragma once

#include "code/ai/AgentLink.h"
#include "code/ai/behaviors/Behavior.h"
#include "code/ai/paths/CoverPlace.h"

// The player wants a grenade somewhere: finds who throws it, and from where.
class GrenadeOrderBehavior final : public BehaviorOf<BehaviorInfo{.type = 59, .classID = 167}> {
public:
    GrenadeOrderBehavior() = default;
    GrenadeOrderBehavior(const BFVector3& target, std::int32_t kind)
        : mTarget(target), mSkipChecks(true), mGrenadeType(kind)
    {
    }
    bool HasThrown() const; // then everybody waits until it has gone off

    BehaviorOutcome ProcessTeam(FireTeamAI& team) override;
    void Exchange(BehaviorStream& stream) override;

private:
    enum Step : std::int32_t { kStart, kWalking, kThrowing };

    bool Give(FireTeamAI& team); // false when nobody can
    void ShelterOthers(const FireTeamAI& team, const HumanAI& thrower, const CoverPlace& cover,
                       const BFVector3& spot) const;
    CoverPlace FindCover(const HumanAI& thrower, const HumanAI& player, int& lean) const;
    bool FindOpenSpot(const HumanAI& thrower, const HumanAI& player, BFVector3& spot); // the next one
    float GetBlastRange(const HumanAI& thrower) const;
    float GetSafeDistance(const HumanAI& thrower) const; // from the target
    bool HurtsHostages(const HumanAI& thrower, const HumanAI& player) const;
    BFVector3 GetHandAt(const BFVector3& place, int lean = 0) const;
    bool CanReachTarget(const HumanAI& thrower, const BFVector3& hand, const HumanAI& player,
                        bool pastOthers) const;

    std::int32_t mStep = kStart;
    BFVector3 mTarget;
    bool mSkipChecks = false;
    AgentLink mThrower;
    std::int32_t mGrenadeType = 1;
    std::size_t mTriedSpots = 0;
};
