#pragma once

#include "common/code/core/BFVector3.h"

#include <optional>
#include <span>

struct ExplosionData;

// Where somebody stands so that the blast of a grenade doesn't reach him.
class BlastShelter {
public:
    static constexpr float kRolls = 0.35f, kBounces = 0.6f; // so far from where it is to come to rest

    BlastShelter(const ExplosionData& explosion, const BFVector3& centre, float off = kBounces)
        : mExplosion(explosion), mCentre(centre), mOff(off)
    {
    }
    void KeepClearOfThrow(const BFVector3& thrower) { mThrower = thrower; } // which is still to come

    bool Covers(const BFVector3& feet) const;
    // Where he can run to before it goes off, if it reaches him where he is.
    std::optional<BFVector3> Find(const BFVector3& from, std::span<const BFVector3> taken) const;

private:
    bool IsFree(const BFVector3& from, const BFVector3& spot, std::span<const BFVector3> taken) const;

    const ExplosionData& mExplosion;
    BFVector3 mCentre;
    float mOff;
    std::optional<BFVector3> mThrower;
};
