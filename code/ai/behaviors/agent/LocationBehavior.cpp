#include "code/ai/behaviors/agent/LocationBehavior.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/agent/CombatController.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/BehaviorStream.h"
#include "code/ai/behaviors/agent/OpenDoorBehavior.h"
#include "code/ai/behaviors/agent/WatchPointBehavior.h"
#include "code/ai/behaviors/team/TeamMoveToBehavior.h"
#include "code/ai/paths/NMPathFinder.h"
#include "code/ai/paths/Openings.h"
#include "code/script/OzeScriptMgr.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/objects/SimDoor.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFIntersect.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/simcore/BFFilterWord.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>

namespace {

// How close people can get to a point that an open door covers, even if the door's free edge stops them. 0 if
// it doesn't cover the point.
float GetReach(const SimDoor& door, const BFVector3& point)
{
    constexpr float kNear = 0.2f, kBody = 0.5f;
    BFVector3 hinge = door.GetReferencePointWorld(), edge = door.GetPointWorld(0);
    hinge.z = edge.z = point.z;
    const bool isCovered = PointSegmentDistanceSquared({hinge, edge}, point) < kNear * kNear;
    return isCovered ? BFVector3::Distance(edge, point) + kBody : 0;
}

} // namespace

BFRef<LocationBehavior> LocationBehavior::To(const BFVector3& point, int pace)
{
    auto behavior = MakeBehavior<LocationBehavior>();
    behavior->mPace = pace;
    return behavior->SetLocation(point) ? behavior : BFRef<LocationBehavior>();
}

BFRef<LocationBehavior> LocationBehavior::Leg(const BFVector3& point, BFSimRoom* room, bool facesTarget)
{
    auto behavior = MakeBehavior<LocationBehavior>();
    behavior->SetLocationAndRoom(point, room);
    behavior->mDirect = true;
    behavior->mFaceTarget = facesTarget;
    return behavior;
}

bool LocationBehavior::SetLocation(const BFVector3& point)
{
    constexpr float kRaise = 0.1f;
    SetLocationAndRoom(point, BFSimScene::Get()->FindRoomBelow(point, true, kRaise));
    if (!mTargetRoom) {
        BFErrorRecord("LocationBehavior::SetLocation", 146) << "room not found for " << point << '\n';
    }
    return mTargetRoom;
}

void LocationBehavior::SetLocationAndRoom(const BFVector3& point, BFSimRoom* room)
{
    mTarget = point;
    mTargetRoom = room;
}

void LocationBehavior::ResetPath()
{
    mSubList.Clear();
    mPathPending = true;
    mPathFailed = mDirect = false;
}

void LocationBehavior::AddDetour(const BFVector3& point, BFSimRoom* room)
{
    const BFRef<LocationBehavior> leg = Leg(point, room, mFaceTarget);
    leg->mIsDetour = true;
    mSubList.PushFront(leg);
}

bool LocationBehavior::NoteBlocked(const BFVector3& position, const BFVector3& blocker)
{
    constexpr float kSamePlace = 1.5f, kPatience = 3, kOtherWay = 2, kRadius = 0.8f;
    constexpr std::size_t kMostWays = 3;
    const float now = BFClockMgr::Get()->GetTime();
    if (mBlockedSince < 0 || BFVector3::DistanceSquared(position, mBlockedAt) > kSamePlace * kSamePlace) {
        mBlockedSince = now;
        mBlockedAt = position;
        mTriesOtherWay = false;
    }
    mGivesUp = now - mBlockedSince > kPatience;
    if (mTriesOtherWay || now - mBlockedSince < kOtherWay || mBlockers.size() == kMostWays) {
        return false;
    }
    mTriesOtherWay = true;
    mBlockedSince = now; // gives the new path as much time
    mBlockers.push_back({blocker, kRadius});
    ResetPath();
    return true;
}

void LocationBehavior::NoteStuck()
{
    constexpr int kMostTries = 3;
    mTimesStuckAtEnd += !mDirect && !mPathPending && !mPathFailed && mSubList.IsEmpty();
    mGivesUp |= mTimesStuckAtEnd == kMostTries;
    if (!mGivesUp) {
        ResetPath();
    }
}

bool LocationBehavior::TriesOtherSide() const
{
    constexpr float kFirst = 1;
    return mBlockedSince >= 0 && BFClockMgr::Get()->GetTime() - mBlockedSince > kFirst;
}

void LocationBehavior::OnRemoved()
{
    if (mAgent && mAgent->mCurrentLocation == this) {
        mAgent->mCurrentLocation = nullptr;
    }
}

void LocationBehavior::Start(HumanAI& agent)
{
    mStarted = true;
    mPathPending = !mDirect;
    const BFVector3 way = {mTarget.x - agent.mPosition.x, mTarget.y - agent.mPosition.y, 0};
    if (mFaceTarget && way.LengthSquared() > mArriveRadius * mArriveRadius) {
        agent.SetLookDirection(way.GetNormalized(), AgentLook::kStep);
    }
}

void LocationBehavior::SavePace(const HumanAI& agent)
{
    if (mSavedPace == kOwnPace) {
        mSavedPace = agent.mBody.mPace;
    }
}

BehaviorOutcome LocationBehavior::ProcessAgent(HumanAI& agent)
{
    constexpr float kFailDelay = 1.5f; // seconds of standing still
    if (!mStarted) {
        Start(agent);
    }
    agent.mLook.mGlancing = false;
    if (mPathFailed) {
        mFailTimer += BFClockMgr::Get()->GetFrameTime();
        return mFailTimer >= kFailDelay;
    }
    if (agent.mControls.mStance == kProne) {
        return false;
    }
    bool isDone = mGivesUp;
    if (isDone) {
        mSubList.Clear();
    } else if (!mSubList.IsEmpty()) {
        mSubList.ProcessAgent(agent);
        isDone = !agent.IsOnLadder() && HasArrived(agent);
    } else {
        if (mPace != kOwnPace && !mApproachSlowdown) {
            SavePace(agent);
            agent.SetPace(mPace);
        }
        if (mPathPending) {
            mPathPending = false;
            mPathFailed = !RequestPath(agent);
        } else if (HasArrived(agent)) {
            isDone = true;
        } else {
            StepTowardTarget(agent);
            mAgent = &agent;
            agent.mCurrentLocation = this;
        }
    }
    if (isDone && mSavedPace != kOwnPace) {
        agent.SetPace(mSavedPace);
    }
    return isDone;
}

bool LocationBehavior::HasArrived(HumanAI& agent)
{
    constexpr float kLowest = -0.2f, kHighest = 2; // a target within these heights is on the same floor
    constexpr float kApproach = 1.2f;
    BFVector3 way = mTarget - agent.mPosition;
    if (way.z > kLowest && way.z < kHighest) {
        way.z = 0;
    }
    const float distance = way.LengthSquared();
    if (distance < mArriveRadius * mArriveRadius) {
        return true;
    }
    if (distance <= kApproach * kApproach && agent.mBody.mPace != AgentBody::kWalk) {
        SavePace(agent);
        agent.SetPace(AgentBody::kWalk);
        mApproachSlowdown = true;
    }
    return false;
}

bool LocationBehavior::RequestPath(HumanAI& agent)
{
    NMPathFinder finder(BFSimScene::Get()->GetNavMesh());
    finder.mAvoidRoom = mAvoidRoomId;
    std::vector<DangerArea> dangers = agent.mFireTeam->mPlayerPositions;
    dangers.insert(dangers.end(), mBlockers.begin(), mBlockers.end());
    finder.mDangers = &dangers;
    const bool isFound =
        mTargetRoom && agent.mRoom &&
        finder.FindPath({agent.mPosition, agent.mRoom->GetID()}, {mTarget, mTargetRoom->GetID()}, &mSubList,
                        mFaceTarget) != NMPathFinder::kNoWay;
    if (!isFound) {
        ReportNoPath(agent);
    }
    return isFound;
}

void LocationBehavior::ReportNoPath(const HumanAI& agent) const
{
    OzeScriptMgr* const scripts = OzeScriptMgr::Get();
    if (!scripts) {
        return;
    }
    std::ostream& text = scripts->ErrorStream();
    text << "@@@ " << agent.mName << ": no path from location = " << agent.mPosition
         << " in room = " << (agent.mRoom ? agent.mRoom->GetName() : BFString())
         << " to location = " << mTarget;
    if (mTargetRoom) {
        text << " in room = " << mTargetRoom->GetName() << '\n';
    } else {
        text << " Because the destination location is not in a room!!\n";
    }
    scripts->ReportScriptError();
}

// An agent who is sent to a place in front of a door leaves it closed.
bool LocationBehavior::CanOpenDoor(const HumanAI& agent) const
{
    constexpr float kNear = 2; // squared
    const Behavior* const order = agent.mFireTeam->mBehaviors.GetCurrent();
    if (!order || order->GetType() != TeamMoveToBehavior::kType) {
        return true;
    }
    const BFVector3& goal = static_cast<const TeamMoveToBehavior*>(order)->GetTargetLocation();
    return BFVector3::DistanceSquared(agent.mPosition, goal) >= kNear ||
           agent.mRoom != BFSimScene::Get()->FindRoomBelow(goal);
}

bool LocationBehavior::StopsAtDoor(HumanAI& agent)
{
    constexpr float kAhead = 1, kAboveFeet = 1, kInRoom = 1.5f;
    const SimDoor* const door = agent.mSimHuman->GetTouchedDoor();
    const auto* const entry = agent.IsCurrentBehaviorType(WatchPointBehavior::kType)
                                  ? static_cast<const WatchPointBehavior*>(agent.mBehaviors.GetCurrent())
                                  : nullptr;
    if (!door || door->HasFlag(SimDynamic::kDestroyed)) {
        return false;
    }
    const bool needsOpening = NeedsOpening(*door, !entry || HangsInTheWay(*door));
    if (needsOpening && entry && entry->HasPassed(agent)) {
        mArriveRadius = kInRoom;
    }
    if (const float reach = needsOpening ? 0 : GetReach(*door, mTarget); reach > 0) {
        // Walking round the door would never end.
        mArriveRadius = std::max(mArriveRadius, reach);
        return false;
    }
    const BFVector3 way = {mTarget.x - agent.mPosition.x, mTarget.y - agent.mPosition.y, 0};
    BFRayCastResult hit;
    const bool isAhead = BFSimScene::Get()->CastRay(
        {agent.mPosition + OzeGameConstants::kUp * kAboveFeet, way.GetNormalized()}, hit,
        std::min(kAhead, way.Length()), agent.mSimHuman, kPastPeopleRay);
    if (!isAhead || hit.mOwner != door) {
        return false;
    }
    if (!needsOpening && !mIsDetour) {
        PassLeaf(agent, *door);
        return true;
    }
    if (!needsOpening || !CanOpenDoor(agent)) {
        return false;
    }
    mSubList.PushFront(MakeBehavior<OpenDoorBehavior>(door->GetObjectID()));
    return true;
}

// The navigation mesh ignores an open leaf: an agent behind it walks round its free edge.
void LocationBehavior::PassLeaf(const HumanAI& agent, const SimDoor& door)
{
    constexpr float kRoom = 0.7f;
    const BFVector3 handle = door.GetPointWorld(0), hinge = door.GetReferencePointWorld();
    const BFVector3 leaf = BFVector3{handle.x - hinge.x, handle.y - hinge.y, 0}.GetNormalized();
    const BFVector3 left = {-leaf.y, leaf.x, 0};
    const BFVector3 across = left.Dot(agent.mPosition - hinge) > 0 ? -left : left;
    BFVector3 edge = handle + leaf * kRoom;
    edge.z = agent.mPosition.z;
    for (const BFVector3& corner : {edge + across * kRoom, edge}) {
        AddDetour(corner, agent.mRoom);
    }
}

void LocationBehavior::StepTowardTarget(HumanAI& agent)
{
    constexpr float kNear = 2; // squared: close enough to step sideways or back
    const OzeSimulationMgr* const simulation = OzeSimulationMgr::Get();
    if ((simulation && simulation->IsSegmentObstructed(agent.mPosition, mTarget)) || StopsAtDoor(agent)) {
        return; // waits until the gas has cleared or the door is open
    }
    const bool isFacing = agent.FaceToward(mTarget, true) ||
                          agent.mForward.Dot(agent.mLook.mMoveDirection) > 0 ||
                          (agent.mCombat->IsEngaged() && agent.IsFacingLookDirection()) ||
                          agent.IsCurrentBehaviorType(WatchPointBehavior::kType);
    if (isFacing || BFVector3::DistanceSquared(agent.mPosition, mTarget) < kNear) {
        agent.StepToward(mTarget);
    } else {
        agent.SetLookDirection(agent.mLook.mMoveDirection, AgentLook::kStep);
    }
}

void LocationBehavior::Exchange(BehaviorStream& stream)
{
    bool hasRoom = mTargetRoom, usesPace = mPace != kOwnPace;
    stream(mTarget, hasRoom, mArriveRadius, usesPace, mSavedPace, mPace, mStarted, mApproachSlowdown);
    if (stream.IsReading() && hasRoom) {
        mTargetRoom = BFSimScene::Get()->FindRoomBelow(mTarget);
        if (!mTargetRoom) {
            BFErrorRecord("LocationBehavior::ReadBin", 599)
                << "warning:  could not find room for location " << mTarget << '\n';
        }
    }
}
