#pragma once

#include "code/ai/AgentLink.h"
#include "code/ai/behaviors/Behavior.h"
#include "code/ai/behaviors/team/BlastEscape.h"
#include "code/ai/behaviors/team/GrenadePlaces.h"
#include "code/data/ItemData.h"

#include <vector>

class SimProjectile;
class ThrowGrenadeBehavior;

// The player has ordered a grenade: finds a thrower and a place to throw from, while the others get away.
// Costly checks are limited to one place or one member per frame.
class GrenadeOrderBehavior final : public BehaviorOf<BehaviorInfo{.type = 59, .classID = 167}> {
public:
    GrenadeOrderBehavior() = default;
    GrenadeOrderBehavior(const BFVector3& target, std::int32_t kind, std::int32_t player)
        : mTarget(target), mSkipChecks(true), mGrenadeType(kind), mPlayerId(player)
    {
    }
    bool HasThrown() const; // the team then waits for the explosion

    BehaviorOutcome ProcessTeam(FireTeamAI& team) override;
    void Exchange(BehaviorStream& stream) override;

private:
    enum Step : std::int32_t { kStart, kGiven, kThrown = 3 }; // older saved games also have 2: throwing

    const HumanAI* FindPlayer(const FireTeamAI& team) const;
    bool Prepare(FireTeamAI& team); // true until the throw; false if it failed
    bool Begin(const FireTeamAI& team, const HumanAI& player);
    bool AwaitThrow(const FireTeamAI& team, const ThrowGrenadeBehavior& grenade, const HumanAI& player);
    bool Search(FireTeamAI& team, const HumanAI& player);
    bool TryNextPlace(FireTeamAI& team, const HumanAI& player);
    void Send(FireTeamAI& team, HumanAI& thrower, const HumanAI& player, const GrenadePlaces::Place& place);

    void HideOthers(const FireTeamAI& team, const HumanAI& thrower) const;
    void SendNextAway(const FireTeamAI& team, const ExplosionData& blast, const BFVector3& centre);
    bool WatchGrenade(const FireTeamAI& team); // false once it has gone off
    const ThrowGrenadeBehavior* FindThrow() const;
    const SimProjectile* FindGrenade() const;
    ExplosionData GetBlast(const HumanAI& thrower) const;
    bool HurtsHostages(const HumanAI& thrower) const;
    bool IsPlayerCareless(const HumanAI& thrower, const HumanAI& player);

    std::int32_t mStep = kStart;
    BFVector3 mTarget;
    bool mSkipChecks = false;
    AgentLink mThrower;
    std::int32_t mGrenadeType = 1;
    std::int32_t mPlayerId = AgentLink::kNobody; // gave the order; not saved
    GrenadePlaces mPlaces;                       // places not tried yet
    std::vector<AgentLink> mAsked;
    float mPassed = 0;     // seconds since the order
    float mDue = 0;        // when the thrower must be in place; else another place is tried
    float mLatest = 6;     // when the order is given up
    float mPlayerRest = 0; // seconds since the player last moved
    BlastEscape mEscape;
};
