#pragma once

#include "common/code/core/BFVector3.h"

#include <array>
#include <optional>
#include <span>

struct ExplosionData;

// Finds places that the blast of a grenade doesn't reach.
class BlastShelter {
public:
    static constexpr float kRolls = 0.35f, kBounces = 0.6f; // greatest error of the predicted place, in m

    BlastShelter(const ExplosionData& explosion, const BFVector3& centre, float off = kBounces)
        : mExplosion(explosion), mCentre(centre),
          mErrors{{{off, 0, 0}, {-off, 0, 0}, {0, off, 0}, {0, -off, 0}}}
    {
    }
    void KeepClearOfThrow(const BFVector3& thrower) { mThrower = thrower; } // for a grenade not thrown yet

    bool Covers(const BFVector3& feet) const;
    bool CoversWay(const BFVector3& from, const BFVector3& to) const; // all along the path
    // Returns the nearest safe place to run to, or `from` if that is safe.
    std::optional<BFVector3> Find(const BFVector3& from, std::span<const BFVector3> taken) const;
    // Searches farther away, also round corners. Returns the safe place with the shortest path to it.
    std::optional<BFVector3> FindFar(const BFVector3& from, std::span<const BFVector3> taken) const;
    // Returns the reachable place farthest from the blast, for when none is safe.
    std::optional<BFVector3> FindFarthest(const BFVector3& from) const;

private:
    bool IsFree(const BFVector3& from, const BFVector3& spot, std::span<const BFVector3> taken) const;

    const ExplosionData& mExplosion;
    BFVector3 mCentre;
    // Possible errors of the predicted centre. The last one found dangerous comes first: it usually is again.
    mutable std::array<BFVector3, 4> mErrors;
    std::optional<BFVector3> mThrower;
};
