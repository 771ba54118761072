#include "code/ai/behaviors/agent/TakeCoverBehavior.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/BehaviorStream.h"
#include "code/ai/behaviors/agent/GuardPositionBehavior.h"
#include "code/ai/behaviors/agent/LocationBehavior.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/core/BFRandom.h"

#include <algorithm>

namespace {

constexpr float kWideSpread = 25 * kBFPi / 180, kGlanceInterval = 3;

} // namespace

BFRef<TakeCoverBehavior> TakeCoverBehavior::From(const BFVector3& threat, float radius)
{
    auto behavior = MakeBehavior<TakeCoverBehavior>();
    behavior->SetFrom(threat);
    behavior->mSearchRadius = radius;
    return behavior;
}

BFRef<TakeCoverBehavior> TakeCoverBehavior::At(HumanAI& agent, const CoverPlace& place, int priority)
{
    auto behavior = MakeBehavior<TakeCoverBehavior>();
    behavior->SetCoverPoint(agent, place);
    behavior->mPriority = priority;
    return behavior;
}

void TakeCoverBehavior::SetCoverPoint(HumanAI& agent, const CoverPlace& place)
{
    if (place) {
        mPlace = place;
        mCoverPosition = place.mPoint->mPosition;
        mCrouch = !place.mPoint->mIsHigh;
        mHasCover = true;
        agent.PostRegionEntered(place);
    }
}

void TakeCoverBehavior::SetFrom(const BFVector3& threat)
{
    mFrom = threat;
    mFromGiven = true;
}

void TakeCoverBehavior::Exchange(BehaviorStream& stream)
{
    stream(mRouteStarted, mFrom, mCoverPosition, mPlace, mHasCover, mCrouch, mFromGiven, mGuardAfter);
}

BehaviorOutcome TakeCoverBehavior::ProcessAgent(HumanAI& agent)
{
    if (agent.mSimHuman->mRole.mActorState == HumanRole::kHeldHostage) {
        return true;
    }
    if (!mHasCover && !Choose(agent)) {
        GiveUp(agent);
        return true;
    }
    if (!mRouteStarted) {
        mRouteStarted = true;
        agent.SetStance(kStanding);
        auto way = MakeBehavior<LocationBehavior>();
        way->SetLocationAndRoom(mCoverPosition, mPlace.mRoom);
        mSubList.PushFront(way);
        return false;
    }
    if (mSubList.IsEmpty()) {
        return Settle(agent);
    }
    if (agent.mFireTeam->IsAnyMemberNear(agent.mSimHumanId, mCoverPosition) && !agent.IsOnLadder()) {
        return true; // a teammate was faster
    }
    Walk(agent);
    return false;
}

bool TakeCoverBehavior::Choose(HumanAI& agent)
{
    if (agent.GetCoverPoint() || !agent.mRoom) {
        return false;
    }
    const FireTeamAI& team = *agent.mFireTeam;
    const std::vector<BFVector3> threats =
        mFromGiven ? std::vector{mFrom} : team.mThreats.CollectPositions(-1);
    BFCoverList found;
    agent.mRoom->ScoreCover(agent.mFeetPosition, threats, mSearchRadius, found);
    for (std::size_t i = 0; i < found.GetCount(); ++i) {
        BFSimCoverPoint* const point = found.Get(i);
        if (!point->mIsOccupied && !team.IsAnyMemberNear(agent.mSimHumanId, point->mPosition)) {
            SetCoverPoint(agent, {agent.mRoom, point});
            return true;
        }
    }
    return false;
}

void TakeCoverBehavior::Walk(HumanAI& agent)
{
    const FireTeamAI& team = *agent.mFireTeam;
    const bool runs = team.mAILed || team.mSecondaryMode != FireTeamAI::kHoldFire || !team.mMayAlert;
    agent.SetPace(runs ? AgentBody::kRun : AgentBody::kWalk);
    if (!runs && mCrouch) {
        agent.mInteraction.mIsInCover = true;
        agent.SetStance(kCrouched);
    }
    mSubList.ProcessAgent(agent);
}

BehaviorOutcome TakeCoverBehavior::Settle(HumanAI& agent)
{
    constexpr float kThere = 3, kFarAway = 20, kGuardShare = 0.9f;
    agent.SetPace(AgentBody::kWalk);
    agent.mInteraction.mIsInCover = mCrouch;
    agent.SetStance(mCrouch ? kCrouched : kStanding);
    const BFVector3 way = agent.mPosition - mCoverPosition;
    if (!mPlace || agent.mRoom != mPlace.mRoom || way.XY().LengthSquared() > kThere * kThere) {
        agent.PostRegionLeft();
        GiveUp(agent);
        return true;
    }
    agent.PostRegionEntered(mPlace);
    agent.mInteraction.mIsInCover = true;
    agent.PostRegionClaim(mCrouch);
    const BFVector3 danger = {mFrom.x - agent.mPosition.x, mFrom.y - agent.mPosition.y, 0};
    const BFVector3 direction = mFromGiven && !danger.IsZero() ? danger.GetNormalized() : mPlace.GetFacing();
    const float spread = std::min(mPlace.GetHalfWidth(), kWideSpread);
    agent.mLook.mMoveDirection = direction;
    agent.StartGlanceSequence(direction, spread, kGlanceInterval);
    agent.mLook.mRescanRequested |= mFromGiven;
    if (!mGuardAfter) {
        return true;
    }
    return {true,
            GuardPositionBehavior::Watching(agent.mPosition + direction * kFarAway, kGuardShare * spread)};
}

// Crouches on the spot.
void TakeCoverBehavior::GiveUp(HumanAI& agent) const
{
    agent.SetStance(kCrouched, BFRandom::GetShared().GetFloatInRange(0, 1.5f));
    const BFVector3 danger = {mFrom.x - agent.mPosition.x, mFrom.y - agent.mPosition.y, 0};
    if (mFromGiven && !danger.IsZero()) {
        agent.StartGlanceSequence(danger.GetNormalized(), kWideSpread, kGlanceInterval);
    }
    agent.mLook.mRescanRequested = true;
}
