#pragma once

#include "common/code/core/BFVector3.h"

#include <optional>
#include <vector>

class BlastShelter;
class HumanAI;
class SimHuman;
struct ExplosionData;
struct ThrowAim;

// Checks whom a grenade might hurt besides enemies: the thrower, teammates, players and hostages, held or
// freed. Stun grenades are meant for rooms with hostages, who don't count then.
class GrenadeRisk {
public:
    // The thrower will be in the shelter when the grenade goes off. Without a shelter, the thrower's side
    // still has time to get away and doesn't count, but may run into the path of the grenade.
    GrenadeRisk(const HumanAI& thrower, const std::optional<BFVector3>& shelter,
                const ExplosionData& explosion);

    void SparePlayers(); // counts the team's players too, where they are now

    bool IsSafe(const BFVector3& place) const; // wherever near the place the grenade comes to rest
    bool IsSafeIfShort(const BFVector3& place, const BFVector3& from) const; // also if stopped on the way
    bool IsSafeOnItsWay(const ThrowAim& aim) const;

private:
    bool IsSafe(const BlastShelter& shelter) const;
    bool MayBeStopped(const BFVector3& place, float height, float time) const;

    const HumanAI& mThrower;
    const ExplosionData& mExplosion;
    std::vector<BFVector3> mSpared;         // positions of the people to spare
    std::vector<const SimHuman*> mInItsWay; // people who might stop the grenade
};
