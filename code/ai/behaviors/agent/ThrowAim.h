#pragma once

#include "code/simulation/ThrowPath.h"

class HumanAI;
class ProjectileItem;

// The direction and strength of a throw that lands at a given place.
struct ThrowAim {
    static constexpr float kTolerance = 2; // how far from the target an ordered throw may end

    // Returns false if there is no free path from the hand.
    bool Find(const HumanAI& agent, const BFVector3& target, float tolerance);
    void Take(const BFVector3& hand, const ThrowPath::Solution& found);
    bool IsSwung(const HumanAI& agent) const;
    static const ProjectileItem* GetItem(const HumanAI& agent); // null if it can't be thrown
    static float GetFuse(const HumanAI& agent);                 // seconds until the grenade goes off

    BFVector3 mDirection;
    float mSpeed = 0;
    BFVector3 mHand{};                      // where the throw starts
    BFVector3 mLanding{}, mRest{}, mPast{}; // see ThrowPath::Solution
};
