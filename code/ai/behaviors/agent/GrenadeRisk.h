#pragma once

#include "common/code/core/BFVector3.h"

#include <optional>
#include <vector>

class BlastShelter;
class HumanAI;
class SimHuman;
struct ExplosionData;
struct ThrowAim;

// Whom a grenade might hurt besides the enemy: the thrower himself, his mates, the player, and hostages, also
// those who are still held. What only dazzles is meant for rooms with hostages.
class GrenadeRisk {
public:
    // By the time that it goes off he stands in his shelter. Without one, he and his side still have time to
    // get away, and only others count; but they may run into its way.
    GrenadeRisk(const HumanAI& thrower, const std::optional<BFVector3>& shelter,
                const ExplosionData& explosion);

    void SparePlayers(); // those of his team, where they are now

    bool IsSafe(const BFVector3& place) const; // wherever about there it comes to rest
    bool IsSafeIfShort(const BFVector3& place, const BFVector3& from) const; // there, or stopped before it
    bool IsSafeOnItsWay(const ThrowAim& aim) const;

private:
    bool IsSafe(const BlastShelter& shelter) const;
    bool MayBeStopped(const BFVector3& place, float height, float time) const;

    const HumanAI& mThrower;
    const ExplosionData& mExplosion;
    std::vector<BFVector3> mSpared;         // where they stand
    std::vector<const SimHuman*> mInItsWay; // at whose feet it may end
};
