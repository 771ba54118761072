#include "code/ai/behaviors/team/TeamMoveToBehavior.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/OzeAIMgr.h"
#include "code/ai/RoomEntry.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/BehaviorStream.h"
#include "code/ai/behaviors/WaitBehavior.h"
#include "code/ai/behaviors/agent/ClimbLadderBehavior.h"
#include "code/ai/behaviors/agent/FollowBehavior.h"
#include "code/ai/behaviors/agent/GuardPositionBehavior.h"
#include "code/ai/behaviors/agent/LocationBehavior.h"
#include "code/ai/behaviors/agent/StackPointBehavior.h"
#include "code/ai/behaviors/agent/TakeCoverBehavior.h"
#include "code/simulation/human/Gesture.h"
#include "code/simulation/human/SimHuman.h"
#include "code/sound/VoiceCues.h"
#include "common/code/core/BFErrorRecord.h"
#include "common/code/core/BFRandom.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/framework/display/OzeDisplayMgr.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>

namespace {

constexpr float kGatheringTime = 6;

bool AreWithin(const BFVector3& a, const BFVector3& b, float distance)
{
    return BFVector3::DistanceSquared(a, b) <= distance * distance;
}

// Marks the place where the player has pointed; null removes the marker.
void ShowMarker(const BFVector3* point)
{
    OzeDisplayMgr* const display = OzeDisplayMgr::Get(); // none on a dedicated server
    if (display) {
        display->ShowWaypointIcon(point);
    }
    if (display && point) {
        display->SetWaypointIconPosition(*point);
    }
}

bool HasArrived(const HumanAI& member) // false while walking, or they would stop in a doorway
{
    return member.IsCurrentBehaviorType(FollowBehavior::kType) &&
           member.mBehaviors.GetCurrent()->mSubList.IsEmpty() &&
           static_cast<const FollowBehavior*>(member.mBehaviors.GetCurrent())->HasArrived();
}

} // namespace

bool TeamMoveToBehavior::SetTargetLocation(const BFVector3& target)
{
    mTargetLocation = target;
    ShowMarker(&target);
    const bool isInRoom = BFSimScene::Get()->FindRoomBelow(target);
    if (!isInRoom) {
        BFErrorRecord("TeamMoveToBehavior::SetTargetLocation", 752)
            << "room not found for " << target << '\n';
    }
    return isInRoom;
}

void TeamMoveToBehavior::OnRemoved()
{
    ShowMarker(nullptr);
    if (OzeAIMgr* const ai = OzeAIMgr::Get()) { // null while it is being destroyed
        ai->mCurrentOrder = OzeAIMgr::kNoOrder;
    }
}

void TeamMoveToBehavior::Exchange(BehaviorStream& stream)
{
    stream(mTargetLocation, mTimer, mState, mZoneId, mZoneCentre, mEntryPoint, mInPlace[0], mInPlace[1],
           mInPlace[2], mInPlace[3], mSpreadAtGoal);
    if (stream.IsReading()) {
        ShowMarker(&mTargetLocation);
    }
}

TeamMoveToBehavior::Members TeamMoveToBehavior::GetMates(const FireTeamAI& team) const
{
    Members mates = team.ActingMembers();
    std::erase_if(mates, [](const BFRef<HumanAI>& mate) { return mate->IsPlayer(); });
    return mates;
}

void TeamMoveToBehavior::HoldMember(HumanAI& member)
{
    constexpr float kAhead = 10, kSpread = 0.25f;
    member.ResetBehaviors();
    member.mBehaviors.PushFront(
        GuardPositionBehavior::Watching(member.mPosition + member.mForward * kAhead, kSpread));
    member.SetWayRank(2);
}

bool TeamMoveToBehavior::IsHolding(const HumanAI& member)
{
    return member.mBehaviors.IsEmpty() || member.IsCurrentBehaviorType(GuardPositionBehavior::kType);
}

BehaviorOutcome TeamMoveToBehavior::ProcessTeam(FireTeamAI& team)
{
    HumanAI* const player = team.GetFirstPlayerMember();
    const bool isAnybodyLeft = team.mLadderInUse || !GetMates(team).empty();
    if (!player || !player->IsAlive() || !isAnybodyLeft) {
        team.mFormationSuspended = false;
        return true;
    }
    if (team.GetLeader() == player) {
        mState = kStart;
    }
    mTimer -= BFClockMgr::Get()->GetFrameTime();
    switch (mState) {
    case kStart:
        if (!team.mLadderInUse) {
            Begin(team, *player);
        }
        return false;
    case kWalking:
        Walk(team);
        return false;
    case kGathering:
        Gather(team);
        return false;
    case kFinishing:
        return Finish(team, *player);
    case kZoneAhead:
        AssignStackPoints(team);
        return false;
    case kPausing: {
        const Members mates = GetMates(team);
        for (const BFRef<HumanAI>& mate : mates) {
            if (HasArrived(*mate)) { // came late, as from a ladder
                HoldMember(*mate);
            }
        }
        if (mTimer <= 0 &&
            std::ranges::all_of(mates, [](const BFRef<HumanAI>& mate) { return IsHolding(*mate); })) {
            mState = kEntering;
            mTimer = 0;
        }
        return false;
    }
    default:
        EnterZone(team);
        return false;
    }
}

// The nearest member leads; healthy members come before wounded ones.
void TeamMoveToBehavior::Begin(FireTeamAI& team, HumanAI& player)
{
    constexpr std::size_t kPlayersSlot = 3;
    team.mFormationSuspended = true;
    Members mates = GetMates(team);
    for (const BFRef<HumanAI>& mate : mates) {
        mate->ResetBehaviors();
    }
    mInPlace = {};
    std::ranges::stable_sort(mates, {}, [this](const BFRef<HumanAI>& mate) {
        return BFVector3::DistanceSquared(mate->mPosition, mTargetLocation);
    });
    std::ranges::stable_sort(mates, std::greater(), [](const BFRef<HumanAI>& mate) {
        return mate->mSimHuman->GetHealthState() >= SimHuman::kHurt;
    });
    mates.resize(std::min(mates.size(), mInPlace.size()));
    team.SetLeader(*mates[0]); // chosen again after each zone, as the others follow the leader
    player.mFormationSlot = kPlayersSlot;
    const float distance = BFVector3::Distance(team.GetLeader()->mPosition, mTargetLocation);
    for (std::size_t i = 0; i < mates.size(); ++i) {
        Send(team, *mates[i], i, distance);
    }
    mState = kWalking;
}

void TeamMoveToBehavior::Send(FireTeamAI& team, HumanAI& mate, std::size_t place, float leaderDistance)
{
    constexpr float kShortWay = 4, kNear = 12;
    mate.SetStance(kStanding);
    if (place == 0) {
        if (const BFRef<LocationBehavior> way = LocationBehavior::To(mTargetLocation, AgentBody::kSprint)) {
            mate.mBehaviors.PushFront(way);
        }
    } else if (leaderDistance > kShortWay || !AreWithin(mate.mPosition, mTargetLocation, kNear)) {
        mate.mBehaviors.PushFront(MakeBehavior<FollowBehavior>(team.GetLeader()));
    } else {
        mInPlace[place] = true;
        mSpreadAtGoal = false;
    }
    mate.mFormationSlot = place;
    mate.SetWayRank(int(place) + 1);
    if (place > 0) { // members start one after another
        const float delay = BFRandom::GetShared().GetFloatInRange(0.2f, 0.55f) * float(place);
        mate.mBehaviors.PushFront(MakeBehavior<WaitBehavior>(delay));
    }
}

void TeamMoveToBehavior::Walk(FireTeamAI& team)
{
    constexpr float kThere = 3;
    for (const BFRef<HumanAI>& mate : GetMates(team)) {
        if (mate->IsCurrentBehaviorType(FollowBehavior::kType)) {
            mate->SetStance(kStanding);
        }
    }
    HumanAI& leader = *team.GetLeader();
    const RoomEntryZone zone = FindEntryZone(leader.mPosition);
    if (zone.id != RoomEntryZone::kNone && zone.id != mZoneId) {
        mZoneId = zone.id;
        mState = kZoneAhead;
    } else if (leader.mBehaviors.IsEmpty()) {
        if (!AreWithin(leader.mPosition, mTargetLocation, kThere)) { // the way is blocked
            PostToLocalSlot(kMsgVoiceCue, leader.mSimHumanId, kCueNegative);
        }
        HoldMember(leader);
        leader.mLook.mRescanRequested = true;
        mTimer = kGatheringTime;
        mState = kGathering;
    }
}

void TeamMoveToBehavior::Gather(FireTeamAI& team)
{
    constexpr float kTogether = 10, kClose = 5, kFar = 8, kRadius = 3;
    HumanAI& leader = *team.GetLeader();
    Members mates = GetMates(team);
    std::erase(mates, BFRef<HumanAI>(&leader));
    const bool isSomebodyClimbing =
        team.mLadderInUse || std::ranges::any_of(mates, [](const BFRef<HumanAI>& mate) {
            return mate->HasBehaviorType(ClimbLadderBehavior::kType);
        });
    if (isSomebodyClimbing) { // includes mates on the way to the ladder
        mTimer = kGatheringTime;
        return;
    }
    const auto isWithHim = [&leader](const HumanAI& mate) {
        return leader.IsJoinedBy(mate.mRoom, mate.mFeetPosition);
    };
    const bool areHere = std::ranges::all_of(mates, [&](const BFRef<HumanAI>& mate) {
        return isWithHim(*mate) && (AreWithin(mate->mPosition, leader.mPosition, kClose) ||
                                    (AreWithin(mate->mPosition, leader.mPosition, kTogether) &&
                                     (IsHolding(*mate) || mate->IsSettledAtCoverPoint())));
    });
    if (!areHere && mTimer > 0) { // doesn't wait forever: the way may be blocked
        for (const BFRef<HumanAI>& mate : mates) {
            if (isWithHim(*mate) &&
                (HasArrived(*mate) ||
                 (mate->mBehaviors.IsEmpty() && AreWithin(mate->mPosition, leader.mPosition, kFar)))) {
                HoldMember(*mate);
            } else if (mate->mBehaviors.IsEmpty()) {
                mate->mBehaviors.PushFront(MakeBehavior<FollowBehavior>(&leader));
            }
        }
        return;
    }
    if (mSpreadAtGoal) {
        team.SpreadAroundLeader(kRadius);
    } else {
        for (const BFRef<HumanAI>& mate : mates) {
            const bool isInPlace = mate->mFormationSlot < mInPlace.size() && mInPlace[mate->mFormationSlot];
            HoldMember(*mate);
            if (!isInPlace) {
                mate->mBehaviors.PushFront(TakeCoverBehavior::From(mTargetLocation));
            }
        }
    }
    int rank = 2;
    for (const BFRef<HumanAI>& mate : GetMates(team)) { // with equal ranks, nobody would make room
        mate->SetWayRank(rank++);
    }
    mState = kFinishing;
}

bool TeamMoveToBehavior::Finish(FireTeamAI& team, HumanAI& player) const
{
    const Members mates = GetMates(team);
    if (!std::ranges::all_of(mates, [](const BFRef<HumanAI>& mate) { return IsHolding(*mate); })) {
        return false;
    }
    team.SetLeader(player);
    team.mFormationSuspended = false;
    team.mPrimaryOrderMode = FireTeamAI::kHold; // the team stays there
    team.mOrderDelay = 0;
    return true;
}

// Uses only corners that lie ahead.
void TeamMoveToBehavior::AssignStackPoints(FireTeamAI& team)
{
    HumanAI& leader = *team.GetLeader();
    const RoomEntryZone zone = GetEntryZone(mZoneId);
    const Members mates = GetMates(team);
    const std::size_t wanted = mates.size() > 1 ? 2 : 1;
    mZoneCentre = zone.centre;
    const BFVector2 way = (mTargetLocation - leader.mPosition).XY();
    std::vector<RoomEntryPoint> points;
    for (const RoomEntryPoint& point : zone.points) {
        if (points.size() < wanted && (point.position - leader.mPosition).XY().Dot(way) > 0 &&
            DirectionFromAngles(point.heading).XY().Dot(way) > 0) {
            points.push_back(point);
        }
    }
    if (points.empty()) {
        mState = kWalking;
        return;
    }
    mStackMembers.clear();
    std::size_t next = 0;
    for (const BFRef<HumanAI>& mate : mates) {
        const bool isLeader = mate.Get() == &leader;
        mate->ResetBehaviors();
        if ((isLeader && points.size() < mates.size()) || next == points.size()) {
            HoldMember(*mate);
            mate->SetWayRank(1);
            if (!isLeader) {
                mStackMembers.push_front(AgentLink(mate.Get()));
            }
            continue;
        }
        const RoomEntryPoint& point = points[next++];
        mate->mBehaviors.PushFront(MakeBehavior<StackPointBehavior>(point.position, point.heading));
        mate->SetWayRank(0);
        if (!isLeader) {
            mStackMembers.push_back(AgentLink(mate.Get()));
        }
    }
    mStackMembers.push_front(AgentLink(&leader));
    mTimer = 0;
    if (mates.size() > 1) {
        leader.SetGestureRequest(Gesture::kStackUp);
        mTimer = 0.5f;
    }
    mState = kPausing;
}

void TeamMoveToBehavior::EnterZone(FireTeamAI& team)
{
    bool areHolding = true;
    for (const BFRef<HumanAI>& mate : GetMates(team)) {
        if (mate->mBehaviors.IsEmpty()) {
            HoldMember(*mate);
        } else if (!mate->IsCurrentBehaviorType(GuardPositionBehavior::kType)) {
            areHolding = false;
            if (mate.Get() == team.GetLeader()) {
                StopLeader(*mate);
            } else if (HasArrived(*mate)) {
                HoldMember(*mate);
            }
        } else if (!mStackMembers.empty() && mTimer <= 0 && mStackMembers.front() == AgentLink(mate.Get())) {
            mStackMembers.pop_front();
            SendIn(team, *mate);
            areHolding = false;
        }
    }
    const HumanAI* const next = mStackMembers.empty() ? nullptr : mStackMembers.front().Get();
    if (!mStackMembers.empty() && (!next || !next->IsAlive())) {
        mStackMembers.pop_front(); // died while waiting to go in
    }
    if (areHolding && mStackMembers.empty()) {
        mEntryPoint = mZoneCentre = {};
        mState = kStart;
    }
}

// Stops a little behind the zone until the others have come.
void TeamMoveToBehavior::StopLeader(HumanAI& leader)
{
    constexpr float kThere = 0.5f, kBehind = 5;
    if ((mTargetLocation - leader.mPosition).XY().LengthSquared() < kThere * kThere) {
        HoldMember(leader);
        return;
    }
    if (IsPointInZone(leader.mPosition, mZoneId)) {
        return;
    }
    if (mEntryPoint.IsZero()) {
        mEntryPoint = {leader.mPosition.x, leader.mPosition.y, 0};
    } else if ((mEntryPoint - leader.mPosition).XY().LengthSquared() >= kBehind * kBehind ||
               FindEntryZone(leader.mPosition).id != RoomEntryZone::kNone) {
        HoldMember(leader);
    }
}

void TeamMoveToBehavior::SendIn(FireTeamAI& team, HumanAI& mate)
{
    constexpr float kInterval = 0.5f;
    const BFVector2 toZone = (mZoneCentre - mate.mPosition).XY(),
                    toGoal = (mTargetLocation - mate.mPosition).XY();
    if (toZone.Dot(toGoal) <= 0) {
        return; // already inside
    }
    mate.ResetBehaviors();
    if (&mate == team.GetLeader()) {
        if (const BFRef<LocationBehavior> way = LocationBehavior::To(mTargetLocation, AgentBody::kSprint)) {
            mate.mBehaviors.PushFront(way);
        }
    } else {
        mate.mBehaviors.PushFront(MakeBehavior<FollowBehavior>(team.GetLeader()));
    }
    mate.SetWayRank(1);
    mTimer = kInterval;
}
