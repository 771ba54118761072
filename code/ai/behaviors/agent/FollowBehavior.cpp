#include "code/ai/behaviors/agent/FollowBehavior.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/agent/CombatController.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/agent/HumanAIAwareness.h"
#include "code/ai/behaviors/BehaviorStream.h"
#include "code/ai/behaviors/agent/LocationBehavior.h"
#include "code/ai/behaviors/agent/TakeCoverBehavior.h"
#include "code/ai/paths/NMPathFinder.h"
#include "code/simulation/SimQueries.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/senses/Awareness.h"
#include "common/code/core/BFRandom.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>
#include <array>
#include <cmath>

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

void FollowBehavior::Exchange(BehaviorStream& stream)
{
    stream(mLeader);
}

BehaviorOutcome FollowBehavior::ProcessAgent(HumanAI& agent)
{
    constexpr float kRange = 5, kRunningRange = 10, kSameFloor = 2, kStep = 0.3f;
    mArrived = false;
    if (agent.mControls.mStance == kProne) {
        return false;
    }
    const HumanAI* const leader = mLeader.Get();
    if (!leader || !leader->IsAlive()) {
        return true;
    }
    mUseTrail = agent.mFireTeam != leader->mFireTeam;
    const bool isClose =
        AreWithin(agent.mFeetPosition, leader->mFeetPosition, IsRunning(*leader) ? kRunningRange : kRange) &&
        std::abs(agent.mFeetPosition.z - leader->mFeetPosition.z) < kSameFloor;
    const bool rests = leader->mSimHuman->GetVelocity().IsZero();
    const bool isSpotFinal = mLeaderRested && rests && AreWithin(leader->mFeetPosition, mLeaderPlace, kStep);
    const bool isInPlace = isSpotFinal && mSubList.IsEmpty();
    mArrived = !agent.IsOnLadder() && (isClose || isInPlace); // the last slots are farther back
    agent.mLook.mGlancing = false;
    const float frameTime = BFClockMgr::Get()->GetFrameTime();
    mRepathTimer -= frameTime;
    mCoverTimer -= frameTime;
    if (!mSubList.IsEmpty() && (agent.IsOnLadder() || (!SpotTooFar(agent, *leader) && mCoverTimer >= 0))) {
        ChoosePace(agent, *leader);
        mSubList.ProcessAgent(agent);
        return false;
    }
    if (mRepathTimer >= 0 || !ComputeSpot(agent, *leader)) {
        return false;
    }
    mLeaderPlace = leader->mFeetPosition;
    mLeaderRested = rests;
    ChoosePace(agent, *leader);
    BFRandom& random = BFRandom::GetShared();
    mRepathTimer = random.GetFloatInRange(0.5f, 1);
    mCoverTimer = random.GetFloatInRange(3, 5.5f);
    const bool needsMove = NeedsMove(agent, *leader), needsCover = NeedsCover(agent, *leader);
    mSubList.Clear();
    const bool isSafe = (needsCover || (needsMove && rests)) && TakeCover(agent, *leader);
    if (needsMove && !isSafe) {
        GoToSpot();
    }
    return false;
}

void FollowBehavior::ChoosePace(HumanAI& agent, const HumanAI& leader) const
{
    constexpr float kFar = 2.33f, kFarRunning = 1.65f; // hysteresis: keeps running for a little longer
    const float far = IsRunning(agent) ? kFarRunning : kFar;
    const bool isFar = !AreWithin(agent.mPosition, mSpot, far), isLeaderRunning = IsRunning(leader);
    agent.SetPace(isFar || isLeaderRunning ? AgentBody::kRun : AgentBody::kWalk);

    constexpr float kHaste = 72, kSomeHaste = 65, kAhead = 0.707f;
    if (isLeaderRunning && !AreWithin(agent.mPosition, mSpot, far * std::sqrt(2.0f))) { // faster, to catch up
        const BFVector3 way = (agent.mPosition - leader.mPosition).GetNormalized();
        agent.SetMotionRate(way.Dot(leader.mSimHuman->mState.mLife.mFacing) < kAhead ? kHaste : kSomeHaste);
    }
}

// Hostages come close to a resting leader, so that they don't stop short of their destination.
bool FollowBehavior::ComesClose(const HumanAI& leader) const
{
    return mUseTrail && leader.mSimHuman->GetVelocity().IsZero();
}

// A leader who rests in another room or on another floor is followed there.
bool FollowBehavior::IsLeftOutside(const HumanAI& leader, const BFSimRoom* room, const BFVector3& feet)
{
    return leader.mSimHuman->GetVelocity().IsZero() && !leader.IsJoinedBy(room, feet);
}

bool FollowBehavior::NeedsMove(const HumanAI& agent, const HumanAI& leader) const
{
    constexpr float kFarFromSpot = 3.5f, kFarFromLeader = 5; // doubled while the leader runs
    constexpr float kOtherFloor = 2, kLongestWay = 15;
    constexpr float kClose = 1;
    if (IsLeftOutside(leader, agent.mRoom, agent.mFeetPosition) ||
        (ComesClose(leader) && !AreWithin(agent.mPosition, mSpot, kClose))) {
        return true;
    }
    const float scale = IsRunning(leader) ? 2.0f : 1.0f;
    if (std::abs(agent.mPosition.z - mSpot.z) > kOtherFloor ||
        (!AreWithin(agent.mPosition, mSpot, kFarFromSpot * scale) &&
         !AreWithin(agent.mPosition, leader.mPosition, kFarFromLeader * scale))) {
        return true;
    }
    if (agent.mRoom == mSpotRoom || !agent.mRoom) {
        return false;
    }
    NMPathFinder finder(BFSimScene::Get()->GetNavMesh()); // a wall may force a detour
    return finder.FindPath({agent.mPosition, agent.mRoom->GetID()}, {mSpot, mSpotRoom->GetID()}, nullptr) >
           kLongestWay;
}

// Cover is only needed while the leader fights and the agent doesn't.
bool FollowBehavior::NeedsCover(const HumanAI& agent, const HumanAI& leader) const
{
    constexpr float kNear = 4;
    const OzeSimController* const target = leader.mCombat->GetTarget();
    if (!target || agent.mCombat->GetTarget()) {
        return false;
    }
    const CoverPlace cover = agent.GetCoverPoint();
    return (!cover && !agent.IsCurrentBehaviorInCover()) ||
           !AreWithin(agent.mPosition, leader.mPosition, kNear) ||
           (cover && !cover.mPoint->IsPointInArc(target->GetPosition()));
}

bool FollowBehavior::TakeCover(HumanAI& agent, const HumanAI& leader) const
{
    constexpr float kRadius = 4.5f, kAhead = 10;
    constexpr std::size_t kMostThreats = 3;
    std::vector<BFVector3> threats;
    for (std::size_t i = 0; i < kMostThreats; ++i) {
        if (const Awareness* const contact = leader.mAwareness->GetContact(i)) {
            threats.push_back(contact->mPosition);
        }
    }
    if (threats.empty()) {
        const float watched = agent.mFireTeam->mFormation.GetWatchAngle(agent.mFormationSlot);
        threats.push_back(mSpot + DirectionFromAngles(YawOf(leader.mHeading) + watched) * kAhead);
    }
    const CoverPlace held = agent.GetCoverPoint();
    agent.PostRegionLeft();
    BFCoverList found;
    mSpotRoom->ScoreCover(mSpot, threats, kRadius * (IsRunning(leader) ? 2.0f : 1.0f), found);
    for (std::size_t i = 0; i < found.GetCount(); ++i) {
        const CoverPlace place = {mSpotRoom, found.Get(i)};
        if (place == held) {
            agent.PostRegionEntered(held);
            return true;
        }
        if (!place.mPoint->mIsOccupied &&
            !agent.mFireTeam->IsAnyMemberNear(agent.mSimHumanId, place.mPoint->mPosition)) {
            agent.mBehaviors.PushFront(TakeCoverBehavior::At(agent, place));
            return true;
        }
    }
    return false;
}

void FollowBehavior::GoToSpot()
{
    constexpr float kArrived = 0.55f;
    auto way = MakeBehavior<LocationBehavior>();
    way->SetLocationAndRoom(mSpot, mSpotRoom);
    way->mArriveRadius = kArrived;
    way->mFaceTarget = false;
    mSubList.PushFront(way);
}

// Finds a free place that blocks neither the leader's view nor the doorway.
BFVector3 FollowBehavior::FindPlaceBeside(const HumanAI& agent, const HumanAI& leader)
{
    constexpr float kEighth = kBFPi / 4;
    constexpr std::array kTurns = {2, -2, 3, -3, 1, -1, 4}; // first to the sides
    const NMPathFinder finder(BFSimScene::Get()->GetNavMesh());
    const float side = agent.mFormationSlot % 2 == 0 ? 1 : -1; // separates followers who arrive together
    for (const float distance : {1.5f, 2.7f}) {
        for (const int turn : kTurns) {
            const float yaw = YawOf(leader.mForward) + side * kEighth * float(turn);
            BFVector3 place = leader.mFeetPosition + DirectionFromAngles(yaw) * distance;
            if (SimQueries::SnapToFloor(place) &&
                !agent.mFireTeam->IsAnyMemberNear(agent.mSimHumanId, place) &&
                leader.IsJoinedBy(BFSimScene::Get()->FindRoomBelow(place), place) &&
                finder.CanWalkStraightFrom(leader.mRoom->GetID(), leader.mFeetPosition, place)) {
                return place;
            }
        }
    }
    return leader.mFeetPosition;
}

// Chooses the place in the formation if it can be reached, else a point on the leader's trail.
bool FollowBehavior::ComputeSpot(const HumanAI& agent, const HumanAI& leader)
{
    constexpr float kAboveFloor = 0.05f;
    if (leader.mTrail.GetCount() == 0) {
        return false;
    }
    constexpr std::size_t kNearest = 1;
    const std::size_t last = leader.mTrail.GetCount() - 1; // the trail may still be short
    const AgentTrail::Point& trail =
        leader.mTrail.Get(std::min(ComesClose(leader) ? kNearest : agent.mFormationSlot, last));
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
    if (IsLeftOutside(leader, mSpotRoom, mSpot)) {
        mSpot = FindPlaceBeside(agent, leader);
        mSpotRoom = leader.mRoom;
    }
    return mSpotRoom;
}
