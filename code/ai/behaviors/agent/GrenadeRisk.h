#pragma once

#include "common/code/core/BFVector3.h"

#include <optional>
#include <span>
#include <vector>

class HumanAI;
class SimHuman;
struct ExplosionData;
struct ThrowAim;

// Whom a grenade might hurt besides the enemy: the thrower himself, his mates, the player, and hostages, also
// those who are still held.
class GrenadeRisk {
public:
    // By the time that it goes off he stands in his shelter. Without one, he and his side still have time to
    // get away, and only others count; but they may run into its way.
    GrenadeRisk(const HumanAI& thrower, const std::optional<BFVector3>& shelter,
                const ExplosionData& explosion);

    void SparePlayers(); // those of his team, where they are now

    static constexpr float kRolls = 0.35f, kBounces = 0.6f;
    bool IsSafe(const BFVector3& place, float off = kRolls) const; // wherever about there it comes to rest
    bool IsSafeIfShort(const BFVector3& place, const BFVector3& from) const; // there, or stopped before it
    bool IsSafeOnItsWay(const ThrowAim& aim) const;

    static bool IsSheltered(const BFVector3& feet, const ExplosionData& explosion, const BFVector3& place);
    // Where somebody can run to before it goes off, if it reaches him where he is. He keeps out of
    // the way of what is about to be thrown.
    static std::optional<BFVector3> FindShelter(const BFVector3& from, const ExplosionData& explosion,
                                                const BFVector3& place, std::span<const BFVector3> taken,
                                                const std::optional<BFVector3>& thrower = {});

private:
    bool MayBeStopped(const BFVector3& place, float height, float time) const;

    const HumanAI& mThrower;
    const ExplosionData& mExplosion;
    std::vector<BFVector3> mSpared;         // where they stand
    std::vector<const SimHuman*> mInItsWay; // at whose feet it may end
};
