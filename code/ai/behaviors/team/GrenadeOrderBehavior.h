#pragma once

#include "code/ai/AgentLink.h"
#include "code/ai/behaviors/Behavior.h"
#include "code/ai/paths/CoverPlace.h"
#include "code/data/ItemData.h"

#include <vector>

// The player wants a grenade somewhere: finds who throws it, and from where. Everybody else gets away.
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
    enum Step : std::int32_t { kStart, kGiven };
    struct Place {
        BFVector3 point;
        int lean = 0;
        CoverPlace cover; // if it is one
    };

    bool Give(FireTeamAI& team);                                     // false when nobody can
    bool FindThrower(const FireTeamAI& team, const HumanAI& player); // the nearest one who can
    void ListCover(const HumanAI& thrower, const HumanAI& player);
    void ListOpenPlaces(const HumanAI& thrower, const HumanAI& player);
    bool SendToNextPlace(const FireTeamAI& team, HumanAI& thrower, const HumanAI& player);
    bool CanThrowFrom(const Place& place, const HumanAI& thrower, const HumanAI& player) const;
    void HideOthers(const FireTeamAI& team, const HumanAI& thrower, const Place& place) const;
    void WatchGrenade(const FireTeamAI& team, HumanAI& thrower);
    ExplosionData GetBlast(const HumanAI& thrower) const;
    bool HurtsHostages(const HumanAI& thrower, const HumanAI& player) const;
    bool IsPlayerCareless(const HumanAI& thrower, const HumanAI& player);

    std::int32_t mStep = kStart;
    BFVector3 mTarget;
    bool mSkipChecks = false;
    AgentLink mThrower;
    std::int32_t mGrenadeType = 1;
    std::vector<Place> mPlaces; // from which he hasn't tried yet, the best one last
    std::vector<AgentLink> mAsked;
    float mPassed = 0;     // since the order
    float mPlayerRest = 0; // since he has moved
    float mNextLook = 0;   // at the grenade
    bool mIsThrown = false;
};
