#include "code/ai/behaviors/team/ClearRoomBehavior.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/OzeAIMgr.h"
#include "code/ai/agent/CombatController.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/agent/HumanAIAwareness.h"
#include "code/ai/agent/HumanAIInventory.h"
#include "code/ai/behaviors/BehaviorStream.h"
#include "code/ai/behaviors/WaitBehavior.h"
#include "code/ai/behaviors/agent/BlastShelter.h"
#include "code/ai/behaviors/agent/DoorGrenadeBehavior.h"
#include "code/ai/behaviors/agent/GuardPositionBehavior.h"
#include "code/ai/behaviors/agent/LocationBehavior.h"
#include "code/ai/behaviors/agent/OpenDoorBehavior.h"
#include "code/ai/behaviors/agent/TakeCoverBehavior.h"
#include "code/ai/behaviors/agent/WatchPointBehavior.h"
#include "code/ai/behaviors/team/SecureAreaBehavior.h"
#include "code/ai/paths/Openings.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/Gesture.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/motion/HumanMotionSlot.h"
#include "code/simulation/objects/SimDoor.h"
#include "code/simulation/objects/SimExplosive.h"
#include "code/simulation/objects/SimManipulatableObject.h"
#include "code/simulation/objects/SimProjectile.h"
#include "code/sound/VoiceCues.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>

namespace {

constexpr float kSweepRange = 20;
constexpr float kJostling = 4; // seconds allowed for reaching the exact places

BFVector3 GetLevel(const BFVector3& v)
{
    return BFVector3{v.x, v.y, 0}.GetNormalized();
}

// Whether a live grenade or a burning object that will soon explode is near the doorway.
bool IsBlastDueNear(const BFVector3& doorway)
{
    constexpr float kNear = 12;
    const auto& objects = OzeSimulationMgr::Get()->GetSimObjects();
    return std::ranges::any_of(objects, [&doorway](const BFRef<OzeSimController>& object) {
        const auto* const thing = dynamic_cast<const SimManipulatableObject*>(object.Get());
        const auto* const grenade = dynamic_cast<const SimProjectile*>(object.Get());
        const bool isLive = grenade && grenade->IsInWorld() && !grenade->HasDetonated();
        return (isLive || (thing && thing->IsBurning())) &&
               BFVector3::DistanceSquared(object->GetPosition(), doorway) < kNear * kNear;
    });
}

void Walk(Behavior& route, const BFVector3& to, bool isDirect = false)
{
    constexpr float kArrived = 0.25f;
    const BFRef<LocationBehavior> way =
        isDirect ? LocationBehavior::Leg(to, BFSimScene::Get()->FindRoomBelow(to, true, 0.5f), true)
                 : LocationBehavior::To(to);
    if (way) {
        way->mPace = AgentBody::kSprint;
        way->mArriveRadius = kArrived;
        route.mSubList.PushBack(way);
    }
}

} // namespace

void ClearRoomBehavior::Exchange(BehaviorStream& stream)
{
    stream(mMemberCount, mPortalName, mDoorId, mPhase, mBreachMethod, mGrenadeKind, mTimer);
    for (std::size_t i = 0; i < kRoles; ++i) {
        stream(mStackPoints[i], mReachable[i], mMembers[i]);
    }
    stream(mCorners, mLookPoints, mJambA, mJambB, mWallDir, mNormal, mOneSided, mPatience, mPlayerSquad,
           mAvoidAreas);
    mCornersReady |= stream.IsReading() && mPhase > kStacking;
}

void ClearRoomBehavior::Say(const FireTeamAI& team, VoiceCue cue) const
{
    PostToLocalSlot(kMsgTeamVoiceCue, team.GetLeader()->mSimHumanId, cue);
}

BehaviorOutcome ClearRoomBehavior::ProcessTeam(FireTeamAI& team)
{
    const bool plansGrenade = UsesGrenade() && mPhase < kEntering;
    const bool isMateDead = std::ranges::any_of(mMembers, [](const AgentLink& link) {
        return link.IsSet() && (!link.Get() || !link.Get()->IsAlive());
    });
    const BFSimPortal* const portal =
        mPortalName.IsEmpty() ? nullptr : BFSimScene::Get()->FindPortalByName(mPortalName);
    BehaviorOutcome outcome(false);
    if (!team.GetLeader() || !portal || !FindDoor(mDoorId)) {
        outcome.done = true;
    } else if (plansGrenade && isMateDead && !team.HasJustThrown()) {
        outcome.done = true;
        if (mPlayerSquad) {
            Say(team, kCueNegative);
        }
    } else {
        mPortalCentre = portal->mCentre;
        switch (mPhase) {
        case kPlanning:
            outcome.done = !Plan(team);
            if (outcome.done && mPlayerSquad) {
                Say(team, kCueNegative);
            }
            break;
        case kStacking:
            outcome = Breach(team);
            break;
        case kOpening:
            outcome = WaitForOpening(team);
            break;
        case kAfterGrenade:
            WaitForGrenade(team);
            break;
        case kEntering:
            outcome.done = Finish(team);
            break;
        default:
            mTimer -= BFClockMgr::Get()->GetFrameTime();
            outcome.done = mTimer <= 0;
        }
    }
    if (outcome.done) {
        team.mFormationSuspended = false;
    }
    return outcome;
}

void ClearRoomBehavior::FreeDoor() const
{
    if (SimDoor* const door = FindDoor(mDoorId)) {
        door->SetFlag(SimDoor::kAwaitsSquad, false);
    }
}

// Also called when the order is cancelled, or when a script gives the squad other tasks.
void ClearRoomBehavior::OnRemoved()
{
    for (const AgentLink& link : mMembers) {
        if (const HumanAI* const member = link.Get(); member && member->IsAlive()) {
            member->mSimHuman->SetSideShape(false);
        }
    }
    OzeAIMgr* const ai = OzeAIMgr::Get(); // null while it is being destroyed
    if (mPlayerSquad && ai) {
        FreeDoor();
        ai->mOrderFlag = ai->mDoorOrderIssued = false;
        ai->mCurrentOrder = OzeAIMgr::kNoOrder;
    }
}

// Stacking up

BehaviorOutcome ClearRoomBehavior::Breach(FireTeamAI& team)
{
    const SimDoor& door = *FindDoor(mDoorId);
    if (door.HasFlag(SimDoor::kOpen) || door.HasFlag(SimDynamic::kHangsFree)) { // opened by others
        for (const AgentLink& link : mMembers) {
            if (HumanAI* const member = link.Get()) {
                member->ResetBehaviors();
            }
        }
        if (mPlayerSquad) {
            Say(team, kCueNegative);
        }
        return true;
    }
    if (!FindOpener()) {
        return true;
    }
    if (IsThrowerToOpen(team)) {
        std::swap(mMembers[0], mMembers[1]);
        StackMembers(team);
        return false;
    }
    if (!mCornersReady) {
        ComputeRoomCorners();
    }
    bool areReady = true, haveCome = true;
    for (std::size_t role = 0; role < kRoles; ++role) {
        HumanAI* const member = GetMember(role);
        if (!member || !member->IsAlive()) {
            continue;
        }
        member->SetStance(kStanding);
        haveCome &= member->mBehaviors.IsEmpty();
        areReady &= IsReadyToBreach(*member, role);
        if (!areReady && (mJostling > kJostling * 2 || IsHeldUp(*member, role))) {
            constexpr float kRadius = 6;
            PostToLocalSlot(kMsgVoiceCue, member->mSimHumanId, kCueNegative);
            team.SpreadAroundLeader(kRadius);
            return true;
        }
    }
    mJostling += haveCome && !areReady ? BFClockMgr::Get()->GetFrameTime() : 0;
    if (areReady && (team.mProceedSignal || !mPlayerSquad)) {
        GiveGoSignal(team);
    } else if (areReady) {
        WaitForGoSignal(team);
    }
    return false;
}

// Whether a player stands in the second member's place.
bool ClearRoomBehavior::IsSecondKeptOut(const FireTeamAI& team) const
{
    constexpr float kWidth = 0.65f;
    return !mOneSided && GetMember(1) &&
           std::ranges::any_of(team.ActingMembers(), [&](const BFRef<HumanAI>& member) {
               return member->IsPlayer() && member->mSimHuman->GetVelocity().IsZero() &&
                      (member->mFeetPosition - mStackPoints[1]).XY().LengthSquared() < kWidth * kWidth;
           });
}

// With a player in the second member's place, the thrower has to take the first one and open the door.
bool ClearRoomBehavior::IsThrowerToOpen(const FireTeamAI& team) const
{
    const HumanAI* const second = GetMember(1);
    return UsesGrenade() && IsSecondKeptOut(team) && !HasGrenade(*GetMember(0)) && HasGrenade(*second) &&
           CanBreach(*second) && mBreachMethod != OpenDoorBehavior::kCharge; // the charge may be in place
}

// If the opener has died, the next member takes over. Null if nobody is left.
HumanAI* ClearRoomBehavior::FindOpener()
{
    const auto next = std::ranges::find_if(
        mMembers, [](const AgentLink& link) { return link.Get() && link.Get()->IsAlive(); });
    if (next == mMembers.end()) {
        return nullptr;
    }
    if (next != mMembers.begin()) {
        std::swap(*next, mMembers[0]);
        mBreachMethod = CanBreach(*GetMember(0)) ? mBreachMethod : OpenDoorBehavior::kByHand;
    }
    return GetMember(0);
}

bool ClearRoomBehavior::IsReadyToBreach(HumanAI& member, std::size_t role) const
{
    constexpr float kInside = 0.2f, kNear = 3, kThere = 0.25f, kBeside = 1.5f;
    if (!member.mBehaviors.IsEmpty()) {
        return false;
    }
    const bool isAtDoor = role == 0 || (role == 1 && !mOneSided);
    const BFVector3 watched = mPortalCentre - mNormal * (isAtDoor ? kInside : 0);
    const BFVector3 direction = GetLevel(watched - member.mPosition);
    member.SetLookDirection(direction, AgentLook::kScan);
    const BFVector3 way = mStackPoints[role] - member.mPosition;
    const float distance = way.XY().LengthSquared();
    if (distance < kNear * kNear) {
        member.mLook.mMoveDirection = direction;
    }
    // Members whose places are nearer to the door have right of way until they are there.
    const bool areFrontMatesThere =
        std::ranges::all_of(std::span(mMembers).first(role), [](const AgentLink& link) {
            return !link.Get() || link.Get()->mBehaviors.IsEmpty();
        });
    member.SetWayRank(areFrontMatesThere ? 0 : int(role) + 1);
    if (distance <= kThere * kThere || (distance < kBeside * kBeside && member.IsTaken(mStackPoints[role])) ||
        (distance < kNear * kNear && mJostling > kJostling)) { // the place is blocked
        return true;
    }
    member.SetPace(AgentBody::kWalk);
    return !member.MoveToward(mStackPoints[role]);
}

// Whether a running person has been in the member's way for too long.
bool ClearRoomBehavior::IsHeldUp(const HumanAI& member, std::size_t role)
{
    constexpr float kNear = 2.5f;
    const HumanAI* const blocker = member.mWay.mWayLeader.Get();
    if (!mPlayerSquad || !blocker || !blocker->mSimHuman ||
        (blocker->mSimHuman->mState.mControls.mKeys & kSpeedRun) == 0 ||
        BFVector3::DistanceSquared(member.mPosition, mStackPoints[role]) >= kNear * kNear) {
        return false;
    }
    mPatience -= BFClockMgr::Get()->GetFrameTime();
    return mPatience < 0;
}

void ClearRoomBehavior::WaitForGoSignal(const FireTeamAI& team)
{
    constexpr float kFirst = 5, kInterval = 30;
    OzeAIMgr& ai = *OzeAIMgr::Get();
    if (!std::exchange(ai.mOrderFlag, true)) {
        mTimer = kFirst;
        return;
    }
    mTimer -= BFClockMgr::Get()->GetFrameTime();
    if (mTimer <= 0) {
        Say(team, kCueInPosition);
        mTimer = kInterval;
    }
}

void ClearRoomBehavior::GiveGoSignal(FireTeamAI& team)
{
    constexpr float kThere = 0.5f, kBefore = 0.7f;
    OzeAIMgr& ai = *OzeAIMgr::Get();
    team.mProceedSignal = false;
    if (mPlayerSquad) {
        FreeDoor();
        ai.mOrderFlag = false;
        ai.mCurrentOrder = UsesGrenade() ? OzeAIMgr::kGrenadeOrder : OzeAIMgr::kBreachOrder;
    }
    if (UsesGrenade()) {
        const bool isFirstToThrow = IsSecondKeptOut(team) && HasGrenade(*GetMember(0));
        GiveGrenadeTask(GetMember(1) && HasGrenade(*GetMember(1)) && !isFirstToThrow ? 1 : 0);
        HideMates(isFirstToThrow ? 1 : 2);
    }
    HumanAI& first = *GetMember(0);
    first.mBehaviors.PushFront(MakeBehavior<OpenDoorBehavior>(mDoorId, mBreachMethod));
    if (mBreachMethod != OpenDoorBehavior::kCharge &&
        BFVector3::DistanceSquared(first.mPosition, mStackPoints[0]) > kThere * kThere) {
        const BFVector3 before = mPortalCentre + mNormal * kBefore; // the place beside the door is taken
        if (const BFRef<LocationBehavior> way =
                LocationBehavior::To({before.x, before.y, first.mPosition.z})) {
            first.mBehaviors.PushFront(way);
        }
    }
    for (std::size_t role = 1; role < kRoles && mBreachMethod == OpenDoorBehavior::kCharge; ++role) {
        if (HumanAI* const member = GetMember(role)) {
            member->SetGestureRequest(Gesture::kBrace);
        }
    }
    mTimer = 0;
    mPhase = kOpening;
}

// Passes the throw to the member on the other side of the door, who sees other parts of the room. Returns
// false if they can't throw either, for instance because someone else stands in their place.
bool ClearRoomBehavior::PassGrenade(const HumanAI& thrower) const
{
    HumanAI* const other = GetMember(0);
    if (mOneSided || !other || other == &thrower || !other->IsAlive() || !HasGrenade(*other) ||
        other->FindWalk() || other->IsTaken(mStackPoints[0])) {
        return false;
    }
    GiveGrenadeTask(0);
    return true;
}

void ClearRoomBehavior::GiveGrenadeTask(std::size_t role) const
{
    const int kind = mGrenadeKind == kFrag ? HumanAIInventory::kFrag : HumanAIInventory::kFlash;
    GetMember(role)->mBehaviors.PushFront(
        MakeBehavior<DoorGrenadeBehavior>(mDoorId, mPortalName, mStackPoints[role], kind));
}

// At the door

BehaviorOutcome ClearRoomBehavior::WaitForOpening(FireTeamAI& team)
{
    const AgentLink before = mMembers[0];
    HumanAI* const first = FindOpener();
    if (first && mMembers[0] != before) {
        first->mBehaviors.PushFront(MakeBehavior<OpenDoorBehavior>(mDoorId, mBreachMethod));
    }
    if (first && mBreachMethod == OpenDoorBehavior::kCharge && NeedsOpening(*FindDoor(mDoorId), false)) {
        HoldBackCharge(*first);
    }
    const bool hasOpened =
        first && (first->mBehaviors.IsEmpty() || first->IsCurrentBehaviorType(DoorGrenadeBehavior::kType));
    if (!hasOpened || first->IsMotionActive(HumanMotionSlot::kUseItem)) {
        return !first;
    }
    if (UsesGrenade()) {
        mPhase = kAfterGrenade;
        return false;
    }
    if (mGrenadeKind == kSearch) {
        team.mPrimaryOrderMode = team.mEngagementMode = FireTeamAI::kHold;
        team.mOrderDelay = 0;
        return {true, MakeBehavior<SecureAreaBehavior>()};
    }
    SendIn(team, false);
    return false;
}

// Delays the charge until the blast would reach none of the members.
void ClearRoomBehavior::HoldBackCharge(HumanAI& opener)
{
    constexpr float kMoment = 0.2f, kSoon = 2, kLongest = 6;
    mTimer += BFClockMgr::Get()->GetFrameTime();
    const auto* const charge = BFGameObjectMgr::Find<SimExplosive>(opener.mSimHuman->mHands.mPlacedCharge);
    if (!charge || !charge->GetFile() || mTimer > kLongest) {
        return;
    }
    bool isClear = true;
    for (const AgentLink& link : mMembers) {
        HumanAI* const member = link.Get();
        isClear &= !member || !member->IsAlive() || KeepsClear(*member, *charge);
    }
    if (!isClear && opener.IsCurrentBehaviorType(OpenDoorBehavior::kType)) {
        opener.mBehaviors.PushFront(MakeBehavior<WaitBehavior>(kMoment));
    } else if (isClear && mTimer > kSoon && opener.IsCurrentBehaviorType(LocationBehavior::kType)) {
        opener.mBehaviors.RemoveFront(); // no need to go all the way
    }
}

// Returns whether the blast can't reach the member, and otherwise sends them to shelter: if someone else
// stands in their place beside the door, they may have stopped too close to the charge.
bool ClearRoomBehavior::KeepsClear(HumanAI& member, const SimExplosive& charge) const
{
    constexpr float kArms = 0.2f, kStep = 0.6f;
    const bool isWalking = member.FindWalk();
    const BlastShelter shelter(charge.GetFile()->mExplosion, charge.GetOpenPoint(),
                               isWalking ? kStep : kArms);
    if (shelter.Covers(member.mFeetPosition)) {
        return true;
    }
    const auto place = isWalking ? std::nullopt : shelter.Find(member.mFeetPosition, mStackPoints);
    if (const BFRef<LocationBehavior> way = place ? LocationBehavior::To(*place) : nullptr) {
        member.mBehaviors.PushFront(way);
    }
    return false;
}

void ClearRoomBehavior::WaitForGrenade(FireTeamAI& team)
{
    HumanAI* const first = GetMember(0);
    const HumanAI* const second = GetMember(1);
    const auto isDone = [](const HumanAI* mate) { return !mate || mate->mBehaviors.IsEmpty(); };
    const bool makesWay = first && first->IsCurrentBehaviorType(LocationBehavior::kType);
    if ((isDone(first) || makesWay) && isDone(second) && !IsBlastDueNear(mPortalCentre)) {
        SendIn(team, true); // also if the opener is still making way
    } else if (first && second && IsCutOff(*first, *second)) {
        first->ResetBehaviors(); // stops until the grenade has flown past
    } else if (first && second && isDone(first)) {
        ClearDoorway(*first);
    }
}

// Whether the opener's way back to the wall crosses the path of the grenade that the thrower is throwing.
bool ClearRoomBehavior::IsCutOff(const HumanAI& opener, const HumanAI& thrower) const
{
    const BFVector2 path = (mPortalCentre - thrower.mPosition).XY();
    const auto isLeft = [&](const BFVector3& place) {
        return path.Cross((place - thrower.mPosition).XY()) > 0;
    };
    return thrower.mInteraction.mIsThrowing && !opener.IsCurrentBehaviorType(DoorGrenadeBehavior::kType) &&
           isLeft(opener.mPosition) != isLeft(mStackPoints[0]);
}

// The opener makes way for the grenade. If someone else stands in their place, they only leave the doorway.
void ClearRoomBehavior::ClearDoorway(HumanAI& opener) const
{
    constexpr float kThere = 0.05f; // squared
    constexpr float kStepsBack = 0.6f, kAlmost = 0.25f;
    opener.RequestLookAt(mPortalCentre, AgentLook::kScan, true);
    // At the stack point, the arms would reach into the doorway.
    const BFVector3 place = mStackPoints[0] + GetLevel(mStackPoints[0] - mPortalCentre) * kStepsBack;
    const auto getAside = [this](const BFVector3& point) {
        return std::abs(mWallDir.Dot((point - mPortalCentre).XY()));
    };
    if (!opener.IsTaken(place) && !opener.IsTaken(mStackPoints[0])) {
        if ((place - opener.mPosition).XY().LengthSquared() > kThere) {
            opener.SetPace(AgentBody::kWalk);
            opener.MoveToward(place);
        }
    } else if (getAside(opener.mPosition) < getAside(mStackPoints[0]) - kAlmost) {
        mOneSided ? LineUp(opener) : HideMate(0);
    }
}

// Sends the opener to the end of the row, if it is free.
void ClearRoomBehavior::LineUp(HumanAI& opener) const
{
    const BFVector3& end = mStackPoints.back();
    if (const BFRef<LocationBehavior> way =
            opener.IsTaken(end) ? nullptr : LocationBehavior::To(end, AgentBody::kWalk)) {
        opener.mBehaviors.PushFront(way);
    }
}

// Going in

void ClearRoomBehavior::SendIn(FireTeamAI& team, bool afterGrenade)
{
    static constexpr float kWaits[2][2][kRoles] = {{{0.75f, 0, 1.5f, 1.5f}, {0.85f, 0, 1.2f, 1.2f}},
                                                   {{0.35f, 1.1f, 2.8f, 1.95f}, {0.35f, 1.1f, 1.75f, 2.8f}}};
    static constexpr int kRanks[2][kRoles] = {{1, 0, 2, 3}, {0, 1, 2, 3}};
    BFVector3 entry = mPortalCentre - mNormal;
    const BFSimRoom* const room = BFSimScene::Get()->FindRoomBelow(entry, true, 0.5f);
    SimQueries::SnapToFloor(entry);
    if (room) {
        entry = BFSimScene::Get()->GetNavMesh().MoveOntoMesh(entry, room->GetID());
    }
    for (std::size_t role = 0; role < kRoles; ++role) {
        HumanAI* const member = GetMember(role);
        if (!member) {
            continue;
        }
        member->mBehaviors.PushFront(BuildEntryRoute(role, entry, kWaits[afterGrenade][mOneSided][role]));
        member->SetWayRank(kRanks[afterGrenade][role]);
        member->mCombat->mAdvance |= role == 1;
    }
    if (mPlayerSquad) {
        OzeAIMgr::Get()->mCurrentOrder = OzeAIMgr::kEnterOrder;
    }
    team.mProceedSignal = false;
    mTimer = 0;
    mPhase = kEntering;
}

BFRef<Behavior> ClearRoomBehavior::BuildEntryRoute(std::size_t role, const BFVector3& entry, float wait) const
{
    constexpr float kBefore = 1.5f;
    const BFVector3& watched = mLookPoints[role == 0 ? 2 : role == 1 ? 0 : 1];
    auto route = MakeBehavior<WatchPointBehavior>(watched, mPortalName);
    if (wait > 0) {
        route->mSubList.PushBack(MakeBehavior<WaitBehavior>(wait));
    }
    BFVector3 before = entry + mNormal * kBefore;
    SimQueries::SnapToFloor(before);
    Walk(*route, before);
    if (role < 2) {
        Walk(*route, entry, true);
        SweepSide(*route, role == 1, entry);
    } else {
        GoStraight(*route, role, entry);
    }
    return route;
}

// Leads a member along the wall into the near corner, then on into the far one.
void ClearRoomBehavior::SweepSide(Behavior& route, bool isLeft, const BFVector3& entry) const
{
    constexpr float kNear = 2, kSameFloor = 2, kWide = 330 * kBFPi / 180;
    const BFVector3 &nearCorner = mCorners[isLeft ? 0 : 1], &farCorner = mCorners[isLeft ? 2 : 3];
    const BFVector2 along = mWallDir * (isLeft ? kSweepRange : -kSweepRange);
    const NavMesh& mesh = BFSimScene::Get()->GetNavMesh();
    const BFVector3 wall = mesh.CastRayToBoundary(entry, along);
    const auto watch = [&] { // while enemies are known
        auto guard = GuardPositionBehavior::Watching(mLookPoints[isLeft ? 0 : 2], kWide);
        guard->mEndWhenUnaware = guard->mNoNoiseCheck = true;
        route.mSubList.PushBack(guard);
    };
    const bool hasCorner =
        BFVector3::DistanceSquared(wall, nearCorner) > kNear && std::abs(wall.z - nearCorner.z) < kSameFloor;
    if (BFVector3::DistanceSquared(wall, entry) >= kNear) {
        Walk(route, wall);
        if (hasCorner) {
            watch();
            Walk(route, nearCorner);
        }
        watch();
        Walk(route, farCorner);
    } else if (hasCorner) {
        Walk(route, nearCorner);
        watch();
        Walk(route, farCorner);
    } else {
        Walk(route, mesh.CastRayToBoundary(wall, mNormal.XY() * -kSweepRange));
    }
}

// Leads the other members into the middle of the room; the last one stays a step behind.
void ClearRoomBehavior::GoStraight(Behavior& route, std::size_t role, const BFVector3& entry) const
{
    const BFSimScene& scene = *BFSimScene::Get();
    const BFVector3 end = scene.GetNavMesh().CastRayToBoundary(entry, mNormal.XY() * -kSweepRange);
    const bool isInRoom =
        scene.FindRoomBelow(end, true, 0.5f) == scene.FindRoomBelow(mPortalCentre - mNormal, true, 0.5f);
    const BFVector3 centre = {mLookPoints[1].x, mLookPoints[1].y, entry.z};
    const BFVector3 middle = isInRoom ? (entry + end) / 2 : centre;
    const bool isLast = (role == 2) != mOneSided;
    Walk(route, isLast ? middle + mNormal : middle);
}

// Returns true if the team gives up because the room never gets quiet.
bool ClearRoomBehavior::Finish(FireTeamAI& team)
{
    constexpr float kShare = 2 / 3.0f, kRest = 0.3f, kDelay = 5;
    team.mPlayerPositions.insert(team.mPlayerPositions.end(), mAvoidAreas.begin(), mAvoidAreas.end());
    const float depth = BFVector3::Distance(mCorners[0], mCorners[2]);
    const bool isQuiet = team.mThreats.IsEmpty(), hasStalled = !isQuiet && HasStalled(team);
    bool isBusy = false;
    for (std::size_t role = 0; role < kRoles; ++role) {
        AgentLink& link = mMembers[role];
        HumanAI* const member = link.Get();
        if (!member || !member->IsAlive()) {
            link = {};
        } else if (!member->mBehaviors.IsEmpty() || member->mCombat->IsEngaged() ||
                   member->mSimHuman->GetVelocity().Length() > kRest) {
            isBusy = true;
            if (hasStalled || !member->IsCurrentBehaviorType(WatchPointBehavior::kType)) {
                member->mBehaviors.RemoveFront(); // else guarding or hiding would never end
            }
        } else {
            member->mSimHuman->SetSideShape(false);
            const bool isExposed = role >= 2 && !member->IsSettledAtCoverPoint();
            if (!isQuiet && (isExposed || member->mAwareness->GetContactCount() == 0)) {
                auto cover = MakeBehavior<TakeCoverBehavior>();
                cover->mSearchRadius = isExposed ? depth : kShare * depth;
                member->mBehaviors.PushFront(cover);
            }
            member->mLook.mRescanRequested = true;
            link = {};
        }
    }
    if (hasStalled && mPlayerSquad) {
        team.mEngagementMode = FireTeamAI::kFollow; // the change to "hold" makes the squad report it
        team.mPrimaryOrderMode = FireTeamAI::kHold;
        team.mOrderDelay = 0;
    }
    if (isBusy || !isQuiet) {
        return hasStalled;
    }
    if (team.GetLeader()->IsCorvale()) {
        Say(team, kCueClear);
    } else {
        SendMessageToTeamMask1(kPlayersTeam, kMsgEnemyVoiceCue, team.GetLeader()->mSimHumanId, kCryClear);
    }
    mTimer = kDelay;
    mPhase = kCleared;
    return false;
}

// Whether no member has walked or fought for a while. This happens when the team hears an enemy behind a wall
// but never sees them.
bool ClearRoomBehavior::HasStalled(const FireTeamAI& team)
{
    constexpr float kPatience = 15;
    const bool isActive = std::ranges::any_of(team.ActingMembers(), [](const BFRef<HumanAI>& member) {
        return member->mCombat->IsEngaged() || member->FindWalk();
    });
    mTimer = isActive ? 0 : mTimer + BFClockMgr::Get()->GetFrameTime();
    return mTimer > kPatience;
}
