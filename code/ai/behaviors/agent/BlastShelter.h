#pragma once

#include "common/code/core/BFVector3.h"

#include <optional>
#include <span>

struct ExplosionData;

// Finds places that the blast of a grenade doesn't reach.
class BlastShelter {
public:
    static constexpr float kRolls = 0.35f, kBounces = 0.6f; // greatest error of the predicted place, in m

    BlastShelter(const ExplosionData& explosion, const BFVector3& centre, float off = kBounces)
        : mExplosion(explosion), mCentre(centre), mOff(off)
    {
    }
    void KeepClearOfThrow(const BFVector3& thrower) { mThrower = thrower; } // for a grenade not thrown yet

    bool Covers(const BFVector3& feet) const;
    // Returns the nearest safe place to run to, or `from` if that is safe.
    std::optional<BFVector3> Find(const BFVector3& from, std::span<const BFVector3> taken) const;

private:
    bool IsFree(const BFVector3& from, const BFVector3& spot, std::span<const BFVector3> taken) const;

    const ExplosionData& mExplosion;
    BFVector3 mCentre;
    float mOff;
    std::optional<BFVector3> mThrower;
};
