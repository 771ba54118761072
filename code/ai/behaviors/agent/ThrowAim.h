#pragma once

#include "code/simulation/ThrowPath.h"

class HumanAI;
class ProjectileItem;

// How an agent throws something so that it comes down at a place: where he looks, and how long he swings.
struct ThrowAim {
    static constexpr float kTolerance = 2; // of orders: so far from the place it may come to rest

    // False: there is no free way from his hand.
    bool Find(const HumanAI& agent, const BFVector3& target, float tolerance);
    void Take(const BFVector3& hand, const ThrowPath::Solution& found);
    bool IsSwung(const HumanAI& agent) const;
    static const ProjectileItem* GetItem(const HumanAI& agent); // null when it is nothing to throw
    static float GetFuse(const HumanAI& agent);                 // the time until it goes off

    BFVector3 mDirection;
    float mSpeed = 0;
    BFVector3 mHand{};                      // from which it was found
    BFVector3 mLanding{}, mRest{}, mPast{}; // as those of ThrowPath
};
