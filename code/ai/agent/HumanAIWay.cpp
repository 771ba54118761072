// Right of way when two people meet, and how the other one steps aside.
#include "code/ai/FireTeamAI.h"
#include "code/ai/OzeAIMgr.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/WaitBehavior.h"
#include "code/ai/behaviors/agent/ClimbLadderBehavior.h"
#include "code/ai/behaviors/agent/DoorGrenadeBehavior.h"
#include "code/ai/behaviors/agent/LocationBehavior.h"
#include "code/ai/behaviors/team/ClearRoomBehavior.h"
#include "code/simulation/SimQueries.h"
#include "code/simulation/human/HumanConstants.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/items/Item.h"
#include "code/simulation/motion/HumanMotionSlot.h"
#include "common/code/core/BFRandom.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/simcore/BFFilterWord.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float kRoomToPass = 1.11f;

bool Stands(const HumanAI& agent)
{
    return agent.mSimHuman->GetVelocity().IsZero();
}

BFVector3 GetLevel(const BFVector3& v)
{
    const BFVector3 level = {v.x, v.y, 0};
    return level.IsZero() ? OzeGameConstants::kForward : level.GetNormalized();
}

float GetRadius(const HumanAI& agent)
{
    return agent.mSimHuman->mBody.mRadius;
}

// Also while the team first gets clear of a grenade.
bool HasBegunToClearRoom(const FireTeamAI& team)
{
    const Behavior* const clearing = team.mBehaviors.Find(ClearRoomBehavior::kType);
    return clearing &&
           static_cast<const ClearRoomBehavior*>(clearing)->GetPhase() > ClearRoomBehavior::kPlanning;
}

} // namespace

void HumanAI::SetWayLeader(const HumanAI* leader)
{
    constexpr float kTime = 4, kStep = 0.001f;
    mWay.mWayLeader = AgentLink(leader);
    mWay.mWayRankTimer = leader ? kTime : 0;
    mWay.mWayPriority =
        leader ? leader->GetWayPriority() + kStep * float(mWay.mWayRank) : float(mWay.mWayRank);
}

void HumanAI::SetWayRankKeepingLeader(int rank)
{
    if (mWay.mWayRankTimer <= 0 && !mWay.mWayLeader.IsSet()) {
        mWay.SetRank(rank);
    } else {
        mWay.mWayRank = rank;
    }
}

float HumanAI::GetWayPriority() const
{
    return IsPlayer() ? AgentWay::kPlayers : IsOnLadder() ? 0 : mWay.mWayPriority;
}

// The whole walk, not just the current leg. Null while the agent doesn't walk.
LocationBehavior* HumanAI::FindWalk() const
{
    return static_cast<LocationBehavior*>(mBehaviors.FindCurrent(LocationBehavior::kType));
}

void HumanAI::FindWayAnew() // the end of the leg may be taken by now
{
    if (LocationBehavior* const walk = FindWalk()) {
        walk->ResetPath();
    }
}

bool HumanAI::UpdateGiveWay()
{
    constexpr float kStepAhead = 3, kStepTime = 0.15f, kAlmostOver = 0.02f, kCutCorner = 1.5f;
    const float frameTime = BFClockMgr::Get()->GetFrameTime();
    if (mWay.mWayRankTimer >= 0) {
        mWay.mWayRankTimer -= frameTime;
        mWay.mWayPriority = mWay.mWayRankTimer < 0 ? float(mWay.mWayRank) : mWay.mWayPriority;
    }
    const Item* const item = mSimHuman->mInventory.GetCurrentItem();
    // Other throwers keep the flag until the blast.
    const bool aimsAtDoorway = mInteraction.mIsThrowing && IsCurrentBehaviorType(DoorGrenadeBehavior::kType);
    const bool isThrowing = IsThrowing() || aimsAtDoorway || (item && item->IsInUse()) ||
                            IsMotionActive(HumanMotionSlot::kUseItem);
    if (isThrowing && !IsPlayer()) { // a grenade would miss the doorway
        mWay.mGiveWayTimer = 0;
        return false;
    }
    if (mWay.mGiveWayTimer > 0) {
        if (!mWay.mGiveWayNormal.IsZero()) {
            StepToward(mFeetPosition + mWay.mGiveWayNormal * kStepAhead, true);
        }
        mWay.mGiveWayTimer -= frameTime;
        if (!mFireTeam->mBehaviors.IsCurrentType(ClearRoomBehavior::kType)) {
            if (mWay.mGiveWayTimer < 0 && !IsCurrentBehaviorType(WaitBehavior::kType)) {
                mBehaviors.PushFront(
                    MakeBehavior<WaitBehavior>(BFRandom::GetShared().GetFloatInRange(0.3f, 0.5f)));
            }
            if (mWay.mGiveWayTimer > kAlmostOver) {
                return true;
            }
        }
    }
    if (IsHeld() || IsOnLadder()) {
        return false;
    }
    StraightenUp();
    MeetOthers();
    const HumanAI* const leader = IsPlayer() ? nullptr : mWay.mWayLeader.Get();
    const bool isInHisWay = leader && leader->mSimHuman && !(mInteraction.mIsAtDoor && Stands(*leader));
    if (!isInHisWay) { // when opening a door, standing people don't matter
        mWay.mWayLeader = {};
        return false;
    }
    LocationBehavior* const walk = FindWalk();
    if (walk && !mCurrentLocation) { // between two legs
        return false;
    }
    if (IsWayLeaderAtTarget()) { // cuts the corner, or stops beside the goal
        mCurrentLocation->mArriveRadius = kCutCorner;
        if (walk && IsTaken(walk->GetTarget())) {
            walk->mArriveRadius = kCutCorner;
        }
        SetWayLeader(nullptr);
        return false;
    }
    if (walk && Stands(*leader)) {
        const bool canMakeRoom = !leader->IsPlayer() && !leader->IsHeld() && !leader->FindWalk();
        if (canMakeRoom && HasBehaviorType(ClimbLadderBehavior::kType)) { // the way to a ladder may be narrow
            HumanAI& resting = *mWay.mWayLeader.Get();
            SetWayLeader(nullptr); // first, so that the other agent ranks behind this one
            resting.SetWayLeader(this);
            return false;
        }
        if (walk->NoteBlocked(mPosition, leader->mFeetPosition) || GoRound(*leader)) {
            SetWayLeader(nullptr);
            return false;
        }
        if (!leader->IsPlayer() && !leader->mCurrentLocation) { // an idle agent makes room
            mWay.mWayLeader.Get()->SetWayLeader(this);
        }
    }
    ChooseGiveWayDirection();
    mWay.mGiveWayTimer = kStepTime;
    SetWayLeader(nullptr);
    return true;
}

// Settles the right of way with each person being touched.
void HumanAI::MeetOthers()
{
    const HumanAI* const leader = mWay.mWayLeader.Get();
    float best = (leader ? leader : this)->GetWayPriority();
    for (const std::int32_t id : mSimHuman->mBody.mTouchedPeople) {
        HumanAI* const other = OzeAIMgr::Get()->FindAgent(id);
        if (!other || other == this || !other->IsAlive()) {
            continue;
        }
        const float priority = other->GetWayPriority();
        if (priority < best) {
            best = priority;
            SetWayLeader(other);
        } else if (priority > best) {
            other->SetWayLeader(this);
        }
    }
}

bool HumanAI::IsTaken(const BFVector3& point, float room) const
{
    return std::ranges::any_of(mFireTeam->GetMembers(), [&](const BFRef<HumanAI>& mate) {
        return mate.Get() != this && mate->IsAlive() && Stands(*mate) &&
               mate->GetWayPriority() <= GetWayPriority() &&
               BFVector3::Distance(mate->mFeetPosition, point) < room * (GetRadius(*this) + GetRadius(*mate));
    });
}

// Tries the nearer side first, and turns sideways where there is little room. False if there is no way past.
bool HumanAI::GoRound(const HumanAI& other)
{
    constexpr float kGap = 0.05f, kBeside = 0.4f; // kBeside: close enough to slide past
    const BFVector3 way = GetLevel(mCurrentLocation->GetTarget() - mFeetPosition), left = {-way.y, way.x, 0},
                    to = other.mFeetPosition - mFeetPosition;
    const LocationBehavior* const walk = FindWalk();
    const bool isLeftNearer = left.Dot(to) <= 0, triesOther = walk && walk->TriesOtherSide();
    if (mCurrentLocation->IsDetour() || way.Dot(to) <= 0) { // already on a detour, or almost past
        if (triesOther) {
            SqueezePast(other);
        }
        return true;
    }
    const BFVector3 first = isLeftNearer != triesOther ? left : -left;
    const float own = GetRadius(*this);
    for (const float radius : {own, kSideRadius}) {
        for (const BFVector3& side : {first, -first}) {
            const float distance = GetRadius(other) + radius + kGap;
            if (radius > own || !HasRoomBeside(other, side, distance, radius)) {
                continue;
            }
            if (radius < own) {
                SqueezePast(other);
            }
            const BFVector3 spot = other.mFeetPosition + side * distance;
            if (BFVector3::DistanceSquared(spot, mFeetPosition) > kBeside * kBeside) {
                mCurrentLocation->AddDetour(spot, mRoom);
            }
            return true;
        }
    }
    return false;
}

void HumanAI::SqueezePast(const HumanAI& other)
{
    mSimHuman->SetSideShape(true);
    mWay.mPassed = AgentLink(&other);
}

bool HumanAI::HasRoomBeside(const HumanAI& other, const BFVector3& side, float distance, float radius) const
{
    constexpr float kAboveFloor = 0.3f, kBesideMesh = 0.25f; // kBesideMesh: for standing sideways at a wall
    const BFVector3 spot = other.mFeetPosition + side * distance;
    const NavMesh& mesh = BFSimScene::Get()->GetNavMesh();
    BFVector3 floor = spot;
    BFRayCastResult hit;
    return mRoom &&
           (mesh.FindNodeContaining(spot, kAnyRoom) != kNoNavNode ||
            (mesh.FindNearestNodes(mRoom->GetID(), spot, &floor) != kNoNavNode &&
             (floor - spot).XY().LengthSquared() < kBesideMesh * kBesideMesh)) &&
           !BFSimScene::Get()->CastRay({other.mFeetPosition + OzeGameConstants::kUp * kAboveFloor, side}, hit,
                                       distance + radius, mSimHuman, kPastPeopleRay) &&
           std::ranges::none_of(mFireTeam->GetMembers(), [&](const BFRef<HumanAI>& mate) {
               return mate.Get() != this && mate.Get() != &other && mate->IsAlive() &&
                      BFVector3::Distance(mate->mFeetPosition, spot) < GetRadius(*mate) + radius;
           });
}

// Goes round a person being touched, if there is one, else searches a new path.
void HumanAI::GetOn()
{
    const std::vector<std::int32_t>& touched = mSimHuman->mBody.mTouchedPeople;
    LocationBehavior* const walk = mCurrentLocation && !touched.empty() ? FindWalk() : nullptr;
    if (walk) {
        const HumanAI* const first = OzeAIMgr::Get()->FindAgent(touched.front());
        if (walk->NoteBlocked(mPosition, first ? first->mFeetPosition : mFeetPosition)) {
            return;
        }
        for (const std::int32_t id : mCurrentLocation->IsDetour() ? std::vector<std::int32_t>() : touched) {
            const HumanAI* const other = OzeAIMgr::Get()->FindAgent(id);
            if (other && other->IsAlive() && GoRound(*other) && mCurrentLocation->HasDetour()) {
                return;
            }
        }
    }
    if (LocationBehavior* const stuck = FindWalk()) {
        stuck->NoteStuck();
    }
}

// Ends the sideways stance after squeezing past a person, as soon as there is room.
void HumanAI::StraightenUp()
{
    constexpr float kBehind = 0.75f;
    const HumanAI* const passed = mWay.mPassed.Get();
    const bool isPast =
        !passed || BFVector3::DistanceSquared(passed->mFeetPosition, mFeetPosition) >= kBehind * kBehind;
    if (mSimHuman->mBody.mRadius < kHumanRadius && isPast &&
        !HasBegunToClearRoom(*mFireTeam)) { // stays sideways at a door
        mSimHuman->SetSideShape(false);
    }
}

bool HumanAI::IsWayLeaderAtTarget() const
{
    const HumanAI* const leader = mWay.mWayLeader.Get();
    return leader && mCurrentLocation && !mCurrentLocation->IsDetour() && Stands(*leader) &&
           BFVector3::Distance(leader->mFeetPosition, mCurrentLocation->GetTarget()) <
               kElbowRoom * (GetRadius(*this) + GetRadius(*leader));
}

void HumanAI::ChooseGiveWayDirection()
{
    const HumanAI* const leader = mWay.mWayLeader.Get();
    mWay.mGiveWayNormal = {};
    if (!leader || !leader->mSimHuman) {
        return;
    }
    PlanSideStep(*leader);
    const BFVector3 first = mWay.mGiveWayNormal;
    if (!IsStepBlocked()) {
        return;
    }
    PlanAlternativeStep(*leader);
    if (!IsStepBlocked()) {
        return;
    }
    PlanOppositeStep(*leader, first);
    if (IsStepBlocked()) {
        mWay.mGiveWayNormal = {};
    }
}

// Measures how far this person has to step aside until the other one has room.
void HumanAI::MeasureStep(const HumanAI& leader)
{
    constexpr float kBodies = 2.1f;
    const BFVector2 offset = (mFeetPosition - leader.mFeetPosition).XY();
    mWay.mGiveWayDistance = (GetRadius(leader) + kBodies * GetRadius(*this)) * kRoomToPass;
    mWay.mGiveWayOffset = mWay.mGiveWayDistance - offset.Dot(mWay.mGiveWayNormal.XY());
    mWay.mGiveWaySelf = GetRadius(*this) <= mWay.mGiveWayOffset;
}

// Plans a step away from the other person's path, on the side where this agent already is.
void HumanAI::PlanSideStep(const HumanAI& leader)
{
    const bool stands = Stands(leader);
    const HumanAI& walker = mCurrentLocation ? *this : leader;
    const BFVector3 way =
        GetLevel(!stands                   ? leader.mSimHuman->GetVelocity()
                 : walker.mCurrentLocation ? walker.mCurrentLocation->GetTarget() - walker.mFeetPosition
                                           : walker.mLook.mMoveDirection); // the walker heads for a ladder
    BFVector3 normal = {way.y, -way.x, 0};
    if ((mFeetPosition - leader.mFeetPosition).XY().Dot(normal.XY()) < 0) {
        normal = -normal;
    }
    mWay.mGiveWayNormal = normal;
    mWay.mGiveWayBlocker = stands ? AgentLink(&leader) : AgentLink();
    MeasureStep(leader);
}

// Plans a step to the other side of a standing person, or ahead of a walking one.
void HumanAI::PlanAlternativeStep(const HumanAI& leader)
{
    constexpr float kAhead = 1.6f;
    if (Stands(leader)) {
        mWay.mGiveWayNormal = -mWay.mGiveWayNormal;
        mWay.mGiveWayBlocker = AgentLink(&leader);
        MeasureStep(leader);
        return;
    }
    mWay.mGiveWayNormal = GetLevel(leader.mSimHuman->GetVelocity());
    mWay.mGiveWayBlocker = AgentLink(this);
    mWay.mGiveWayDistance = kAhead * GetRadius(*this) * kRoomToPass;
    mWay.mGiveWaySelf = false;
    mWay.mGiveWayOffset = 0;
}

void HumanAI::PlanOppositeStep(const HumanAI& leader, const BFVector3& firstNormal)
{
    if (Stands(leader)) {
        mWay.mGiveWayNormal = {};
        return;
    }
    mWay.mGiveWayNormal = -firstNormal;
    mWay.mGiveWayBlocker = {};
    MeasureStep(leader);
}

bool HumanAI::IsStepBlocked() const
{
    constexpr float kAboveFloor = 0.3f, kStep = 0.6f, kOtherFloor = 1, kMostOfBody = 0.9f;
    const BFVector3& way = mWay.mGiveWayNormal;
    if (way.IsZero()) {
        return false;
    }
    BFVector3 floor = mFeetPosition + way * kStep;
    if (!SimQueries::SnapToFloor(floor) || std::abs(floor.z - mFeetPosition.z) > kHighestStep) { // a ledge
        return true;
    }
    const BFVector3 side = {-way.y, way.x, 0};
    const float radius = kMostOfBody * GetRadius(*this);
    const HumanAI* const leader = mWay.mWayLeader.Get();
    const bool isForPlayer = leader && leader->IsPlayer(); // teammates get past even if the step is cut short
    const auto meets = [this](const BFVector3& from, const BFVector3& direction, float length) {
        BFRayCastResult hit; // also hits open doors, but no people
        return BFSimScene::Get()->CastRay({from + OzeGameConstants::kUp * kAboveFloor, direction}, hit,
                                          length, mSimHuman, kPastPeopleRay);
    };
    const auto isBlocked = [&](const HumanAI* from, float length) {
        return from && length > 0 && // a blocker at the other end of a ladder doesn't count
               std::abs(from->mFeetPosition.z - mFeetPosition.z) < kOtherFloor &&
               (meets(from->mFeetPosition, way, length) ||
                (from == this && isForPlayer && // the edge of a wall would stop the body
                 meets(mFeetPosition + way * length - side * radius, side, 2 * radius)));
    };
    return isBlocked(mWay.mGiveWayBlocker.Get(), mWay.mGiveWayDistance) ||
           isBlocked(mWay.mGiveWaySelf ? this : nullptr, mWay.mGiveWayOffset);
}
