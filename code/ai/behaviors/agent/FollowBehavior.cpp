#include "code/ai/behaviors/agent/FollowBehavior.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/agent/LocationBehavior.h"
#include "code/ai/paths/NMPathFinder.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/core/BFRandom.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/simcore/BFSimScene.h"

namespace {

bool IsRunning(const HumanAI& agent)
{
    const std::uint16_t keys = agent.mSimHuman->mState.mControls.mKeys;
    return (keys & kSpeedRun) != 0 && (keys & kKeyForward) != 0;
}

bool AreWithin(const BFVector3& a, const BFVector3& b, float distance)
{
    return BFVector3::DistanceSquared(a, b) < distance * distance;
}

} // namespace

bool FollowBehavior::SpotTooFar(const HumanAI& agent, const HumanAI& leader) const
{
    constexpr float kNear = 5, kFar = 6;
    return mRepathTimer < 0 && AreWithin(agent.mPosition, leader.mPosition, kNear) &&
           !AreWithin(mSpot, leader.mPosition, kFar);
}

BehaviorOutcome FollowBehavior::ProcessAgent(HumanAI& agent)
{
    constexpr float kRange = 5, kRunningRange = 10, kSameFloor = 2;
    mArrived = false;
    if (agent.mControls.mStance == kProne) {
        return false;
    }
    const HumanAI* const leader = mLeader.Get();
    if (!leader || !leader->IsAlive()) {
        return true;
    }
    mArrived =
        !agent.IsOnLadder() &&
        AreWithin(agent.mFeetPosition, leader->mFeetPosition, IsRunning(*leader) ? kRunningRange : kRange) &&
        std::abs(agent.mFeetPosition.z - leader->mFeetPosition.z) < kSameFloor;
    agent.mLook.mGlancing = false;
    mRepathTimer -= BFClockMgr::Get()->GetFrameTime();
    if (!mSubList.IsEmpty() && !SpotTooFar(agent, *leader)) {
        ChoosePace(agent, *leader);
        mSubList.ProcessAgent(agent);
    } else if (mRepathTimer < 0 && ComputeSpot(agent, *leader)) {
        GoToSpot(agent, *leader);
        mRepathTimer = BFRandom::GetShared().GetFloatInRange(0.5f, 1);
    }
    return false;
}

void FollowBehavior::ChoosePace(HumanAI& agent, const HumanAI& leader) const
{
    constexpr float kFar = 2.33f, kFarRunning = 1.65f; // who runs goes on for a little
    const bool isFar = !AreWithin(agent.mPosition, mSpot, IsRunning(agent) ? kFarRunning : kFar);
    agent.SetPace(isFar || IsRunning(leader) ? AgentBody::kRun : AgentBody::kWalk);
}

void FollowBehavior::GoToSpot(HumanAI& agent, const HumanAI& leader)
{
    constexpr float kFarFromSpot = 3.5f, kFarFromLeader = 5; // twice as far behind one who runs
    constexpr float kOtherFloor = 2, kLongestWay = 15, kArrived = 0.55f;
    const float scale = IsRunning(leader) ? 2.0f : 1.0f;
    bool isNeeded = std::abs(agent.mPosition.z - mSpot.z) > kOtherFloor ||
                    (!AreWithin(agent.mPosition, mSpot, kFarFromSpot * scale) &&
                     !AreWithin(agent.mPosition, leader.mPosition, kFarFromLeader * scale));
    if (!isNeeded && agent.mRoom != mSpotRoom && agent.mRoom) { // a wall may lie between
        NMPathFinder finder(BFSimScene::Get()->GetNavMesh());
        isNeeded = finder.FindPath({agent.mPosition, agent.mRoom->GetID()}, {mSpot, mSpotRoom->GetID()},
                                   nullptr) > kLongestWay;
    }
    mSubList.Clear();
    if (isNeeded) {
        auto way = MakeBehavior<LocationBehavior>();
        way->SetLocationAndRoom(mSpot, mSpotRoom);
        way->mArriveRadius = kArrived;
        way->mFaceTarget = false;
        mSubList.PushFront(way);
    }
}

// The place in the formation where one can walk to it, else where the leader has been.
bool FollowBehavior::ComputeSpot(const HumanAI& agent, const HumanAI& leader)
{
    constexpr float kAboveFloor = 0.05f;
    if (agent.mFormationSlot >= leader.mTrail.GetCount()) {
        return false;
    }
    const AgentTrail::Point& trail = leader.mTrail.Get(agent.mFormationSlot);
    if (!trail.mRoom) {
        return false;
    }
    mSpot = trail.mPoint;
    mSpotRoom = trail.mRoom;
    BFVector3 place = agent.mFireTeam->mFormation.GetPoint(agent.mFormationSlot);
    BFFloorQueryResult floor;
    if (!mUseTrail && trail.mRoom == agent.mRoom && BFSimScene::Get()->FindFloor(place, floor)) {
        place.z = floor.mHeight + kAboveFloor;
        if (NMPathFinder(BFSimScene::Get()->GetNavMesh())
                .CanWalkStraightFrom(mSpotRoom->GetID(), trail.mPoint, place)) {
            mSpot = place;
        }
    }
    return true;
}
