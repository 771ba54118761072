#pragma once

#include "code/ai/AgentLink.h"
#include "code/ai/behaviors/Behavior.h"
#include "code/ai/behaviors/team/GrenadePlaces.h"
#include "code/data/ItemData.h"

#include <vector>

class SimProjectile;
class ThrowGrenadeBehavior;

// The player wants a grenade somewhere: finds who throws it, and from where. Everybody else gets away. What
// costs time is done for one place, or for one member, in each frame.
class GrenadeOrderBehavior final : public BehaviorOf<BehaviorInfo{.type = 59, .classID = 167}> {
public:
    GrenadeOrderBehavior() = default;
    GrenadeOrderBehavior(const BFVector3& target, std::int32_t kind, std::int32_t player)
        : mTarget(target), mSkipChecks(true), mGrenadeType(kind), mPlayerId(player)
    {
    }
    bool HasThrown() const; // then everybody waits until it has gone off

    BehaviorOutcome ProcessTeam(FireTeamAI& team) override;
    void Exchange(BehaviorStream& stream) override;

private:
    enum Step : std::int32_t { kStart, kGiven, kThrown = 3 }; // older games also have 2: he throws

    const HumanAI* FindPlayer(const FireTeamAI& team) const;
    bool Prepare(FireTeamAI& team); // until he has thrown it; false when that came to nothing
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
    std::int32_t mPlayerId = AgentLink::kNobody; // who wants it; not in a saved game
    GrenadePlaces mPlaces;                       // that he hasn't tried yet
    std::vector<AgentLink> mAsked;
    float mPassed = 0;     // since the order
    float mDue = 0;        // by when he has come to his place, or looks for another one
    float mLatest = 6;     // when it would no longer be in time for the player
    float mPlayerRest = 0; // since he has moved
    float mNextLook = 0;   // whether the next one has to get away
    std::size_t mTurn = 0; // of the members
};
