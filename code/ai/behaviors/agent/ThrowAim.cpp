#include "code/ai/behaviors/agent/ThrowAim.h"

#include "code/ai/agent/HumanAI.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/items/ProjectileItem.h"

bool ThrowAim::Find(const HumanAI& agent, const BFVector3& target, float tolerance)
{
    constexpr float kSame = 0.15f;
    const BFVector3 hand = agent.mSimHuman->GetThrowPoint();
    if (mSpeed > 0 && BFVector3::Distance(hand, mHand) < kSame) {
        return true; // a new solution each time would never let the turn end
    }
    const auto found = ThrowPath::FindThrow(*agent.mSimHuman, target, tolerance);
    mSpeed = 0;
    if (found) {
        Take(hand, *found);
    }
    return found.has_value();
}

void ThrowAim::Take(const BFVector3& hand, const ThrowPath::Solution& found)
{
    mDirection = found.velocity.GetNormalized();
    mSpeed = found.velocity.Length();
    mHand = hand;
    mLanding = found.landing;
    mRest = found.rest;
    mPast = found.past;
}

bool ThrowAim::IsSwung(const HumanAI& agent) const
{
    const ProjectileItem* const item = GetItem(agent);
    return item && item->IsInUse() && item->GetThrowStrength() >= mSpeed;
}

const ProjectileItem* ThrowAim::GetItem(const HumanAI& agent)
{
    return dynamic_cast<const ProjectileItem*>(agent.mSimHuman->mInventory.GetCurrentItem());
}

float ThrowAim::GetFuse(const HumanAI& agent)
{
    const ProjectileItem* const item = GetItem(agent);
    return item ? item->GetProjectile().mDetonationDelay : 0;
}
