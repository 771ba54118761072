#include "code/ai/behaviors/agent/DoorGrenadeBehavior.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/agent/HumanAIInventory.h"
#include "code/ai/behaviors/BehaviorStream.h"
#include "code/ai/behaviors/agent/GrenadeRisk.h"
#include "code/ai/behaviors/team/ClearRoomBehavior.h"
#include "code/ai/paths/Openings.h"
#include "code/simulation/SimQueries.h"
#include "code/simulation/ThrowPath.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/items/ProjectileItem.h"
#include "code/simulation/motion/HumanMotionSlot.h"
#include "code/simulation/objects/SimDoor.h"
#include "code/sound/VoiceCues.h"
#include "common/code/core/BFIntersect2D.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/simcore/BFFilterWord.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float kPatience = 4;
constexpr float kStepsBack = 0.6f; // distance to the thrower's place during the blast

} // namespace

void DoorGrenadeBehavior::Exchange(BehaviorStream& stream)
{
    constexpr int kStyleBit = 8; // above the step; 0 in older saved games
    std::int32_t word = mStep | mThrowStyle << kStyleBit;
    stream(word, mTimer, mDoorId, mPortalName, mDoorPoint, mStandPoint, mDirection);
    if (stream.IsReading()) {
        const std::int32_t step = word & 0xFF, style = word >> kStyleBit;
        mStep = step == kSwinging ? kWaiting : step; // takes aim again
        mThrowStyle = style == 0 ? mThrowStyle : style;
    }
}

bool DoorGrenadeBehavior::IsDoorway() const
{
    const SimDoor* const door = FindDoor(mDoorId);
    return !door || door->IsPassage();
}

BehaviorOutcome DoorGrenadeBehavior::ProcessAgent(HumanAI& agent)
{
    constexpr float kTurning = 1; // seconds allowed for turning to the doorway
    // Keeps the thrower from turning to an enemy in sight and throwing there.
    agent.mInteraction.mIsThrowing = mStep == kSwinging || mStep == kThrowing;
    const SimDoor* const door = FindDoor(mDoorId);
    const BFSimPortal* const portal =
        mPortalName.IsEmpty() ? nullptr : BFSimScene::Get()->FindPortalByName(mPortalName);
    if (!portal || (door && door->HasFlag(SimDoor::kLocked))) {
        return true;
    }
    if (mStep <= kWaiting && !agent.mInventory->HasUsableItemOfKind(mThrowStyle)) { // never another kind
        Refuse(agent);
        return true;
    }
    mTimer -= BFClockMgr::Get()->GetFrameTime();
    mDoorPoint = portal->mCentre;
    const BFVector3 way =
        portal->mNormal.Dot(mDoorPoint - mStandPoint) < 0 ? -portal->mNormal : portal->mNormal;
    if (mStep == kStart) {
        mDirection = way;
        agent.mInventory->mItemKind = mThrowStyle;
    }
    Pose(agent, way);
    switch (mStep) {
    case kStart:
        if (agent.IsFacingLookDirection() || mTimer < -kTurning) { // an enemy may hold their attention
            mStep = kStepping;
            mTimer = kPatience;
        }
        break;
    case kStepping:
        mStep = StepBeside(agent) || mTimer < 0 ? kWaiting : kStepping;
        break;
    case kWaiting:
        AwaitDoorway(agent, way);
        break;
    case kSwinging:
        if (mTimer < 0 || mAim.IsSwung(agent)) {
            mStep = kThrowing;
            mTimer = 0.25f;
        } else {
            agent.PressTrigger();
        }
        break;
    case kThrowing:
        if (mTimer <= 0 && !agent.IsMotionActive(HumanMotionSlot::kUseItem)) {
            StepBack(way, ThrowAim::GetFuse(agent)); // nobody goes in before the blast
        }
        break;
    default:
        agent.MoveToward(mStandPoint);
        agent.mInventory->mWeaponPreference = agent.GetCombatWeaponPreference();
        agent.SetStance(kStanding);
        return mTimer < 0;
    }
    return false;
}

void DoorGrenadeBehavior::Pose(HumanAI& agent, const BFVector3& way) const
{
    agent.SetLookDirection(mDirection, AgentLook::kAim);
    agent.mLook.mMoveDirection = BFVector3{mDirection.x, mDirection.y, 0}.GetNormalized();
    if (mStep < kWaiting || mStep >= kRecovering) {
        return;
    }
    if (mStepsOut) {
        agent.Lean(0); // straightens up at once, as time is short
    } else {
        LeanOut(agent, way);
    }
}

// Returns true once the thrower stands beside the doorway.
bool DoorGrenadeBehavior::StepBeside(HumanAI& agent) const
{
    constexpr float kOff = 0.1f;
    agent.SetPace(AgentBody::kWalk);
    return std::abs((mStandPoint - agent.mPosition).XY().Cross(mDirection.XY())) <= kOff ||
           !agent.MoveToward(mStandPoint);
}

// Waits until the door is open and a throw has been found.
void DoorGrenadeBehavior::AwaitDoorway(HumanAI& agent, const BFVector3& way)
{
    constexpr float kLongestSwing = 2;
    agent.mInventory->mItemKind = mThrowStyle;
    if (!IsDoorway() || !agent.mInventory->mItemReady || agent.IsBusyWithWeapon()) {
        mTimer = kPatience;
    } else if (TakeAim(agent, way)) {
        Announce(agent);
        mStep = kSwinging;
        mTimer = kLongestSwing;
    } else if (mTimer < 0) { // there is no safe throw
        Refuse(agent);
        mStep = kRecovering;
    }
}

// Moves completely behind the wall.
void DoorGrenadeBehavior::StepBack(const BFVector3& way, float time)
{
    mStep = kRecovering;
    mTimer = time;
    mDirection = way;
    mStandPoint += GetAside() * kStepsBack;
}

// Leans out half turned to the doorway, so that the hand reaches past the edge of the wall.
void DoorGrenadeBehavior::LeanOut(HumanAI& agent, const BFVector3& way) const
{
    constexpr float kTurned = 1.2f;
    const bool isDoorLeft = way.Cross(mDoorPoint - mStandPoint).z > 0;
    const BFVector3 left = OzeGameConstants::kUp.Cross(way);
    agent.mLook.mMoveDirection = (way + left * (isDoorLeft ? kTurned : -kTurned)).GetNormalized();
    agent.Lean(isDoorLeft ? -1 : 1);
}

// Lists targets that nothing blocks from the doorway. The best are well inside, straight ahead or aside, then
// just inside, then as far as the room is deep, and last in front of a wall close to the doorway.
std::vector<BFVector3> DoorGrenadeBehavior::FindTargets(const HumanAI& agent, const BFVector3& way) const
{
    constexpr float kRange = 12, kUsual = 7, kNear = 2.3f, kClose = 4, kFromWall = 1;
    constexpr float kRadius = 0.3f, kHeight = 0.6f, kDegree = kBFPi / 180;
    BFVector3 door = mDoorPoint;
    SimQueries::SnapToFloor(door);
    std::vector<BFVector3> usual, near, deep, close;
    for (const int side : {0, 6, -6, 12, -12, 20, -20, 28, -28, 35, -35, 45, -45}) {
        const BFVector3 direction = DirectionFromAngles(YawOf(way) + float(side) * kDegree);
        const BFVector3 from = door + OzeGameConstants::kUp * kHeight;
        BFSphereCastResult wall;
        const bool isShort = BFSimScene::Get()->SphereCast(from, from + direction * kRange, kRadius, wall,
                                                           agent.mSimHuman, kThrowWallRay, 0);
        const float free = isShort ? wall.mFraction * kRange : kRange;
        (free > kClose ? usual : close).push_back(door + direction * std::min(free - kFromWall, kUsual));
        if (free > kNear) {
            near.push_back(door + direction * kNear);
        }
        deep.push_back(door + direction * free);
    }
    usual.insert(usual.end(), near.begin(), near.end());
    usual.insert(usual.end(), deep.begin(), deep.end());
    usual.insert(usual.end(), close.begin(), close.end());
    for (BFVector3& target : usual) {
        SimQueries::SnapToFloor(target);
    }
    std::ranges::reverse(usual);
    return usual;
}

BFVector3 DoorGrenadeBehavior::GetAside() const
{
    return BFVector3{mStandPoint.x - mDoorPoint.x, mStandPoint.y - mDoorPoint.y, 0}.GetNormalized();
}

// Whether a throw with the current stance and view goes through the doorway.
bool DoorGrenadeBehavior::FliesIn(const HumanAI& agent, const BFVector3& way) const
{
    constexpr float kTime = 3, kInside = 1;
    const SimHuman& human = *agent.mSimHuman;
    const ThrowPath path(human, human.GetThrowPoint(), human.GetViewDirection() * mAim.mSpeed, kTime);
    return way.Dot(path.GetEnd() - mDoorPoint) > kInside;
}

// Leaves the throw to a teammate who sees other parts of the room.
bool DoorGrenadeBehavior::PassOn(const HumanAI& agent)
{
    const BehaviorList& orders = agent.mFireTeam->mBehaviors;
    return orders.IsCurrentType(ClearRoomBehavior::kType) &&
           static_cast<const ClearRoomBehavior*>(orders.GetCurrent())->PassGrenade(agent);
}

// A leaf that moves or flies through the air would throw the grenade back.
bool DoorGrenadeBehavior::IsLeafInTheAir() const
{
    constexpr float kFalls = 1.2f;
    const SimDoor* const door = FindDoor(mDoorId);
    const bool isBlown =
        door && (door->HasFlag(SimDynamic::kHangsFree) || door->HasFlag(SimDynamic::kDestroyed));
    return (isBlown && mTimer > kPatience - kFalls) || (door && IsInMotion(*door));
}

// A door that was shot or rammed open has no latch, so it swings back: until the grenade flies, the handle
// may move by half the width of the doorway.
bool DoorGrenadeBehavior::MayLeafStopThrow() const
{
    constexpr float kPastLeaf = 3;
    const SimDoor* const door = FindDoor(mDoorId);
    if (!door || !door->HasFlag(SimDynamic::kHangsFree) || door->HasFlag(SimDynamic::kDestroyed)) {
        return false;
    }
    const BFVector2 hinge = door->GetReferencePointWorld().XY(),
                    handle = door->GetPointWorld(0).XY() + (mDoorPoint.XY() - hinge);
    return SegmentsMeet2D(hinge, handle, mAim.mHand.XY(), (mAim.mHand + mAim.mDirection * kPastLeaf).XY()) !=
           BFLineMeeting::kApart;
}

// Returns true once aimed at a target in the room. Tests few per frame, as each takes many raycasts.
bool DoorGrenadeBehavior::TakeAim(HumanAI& agent, const BFVector3& way)
{
    constexpr float kFriendRadius = 0.5f, kBefore = 1.6f;
    const bool isLeaning = agent.mSimHuman->mState.mControls.mKeys & kPeekKeys;
    const ProjectileItem* const grenade = ThrowAim::GetItem(agent);
    if (IsLeafInTheAir() || isLeaning == mStepsOut || !grenade) {
        return false;
    }
    if (mTargets.empty()) {
        mTargets = FindTargets(agent, way);
        mPostponedCount = 0;
    }
    const GrenadeRisk risk(agent, mStandPoint + GetAside() * kStepsBack, grenade->GetProjectile().mExplosion);
    SkipHarmfulTargets(risk);
    const bool isMateBefore = agent.FindFriendInLineOfFire(mTargets.back(), kFriendRadius);
    if (FindThrow(agent, risk, isMateBefore, grenade->GetProjectile().mExplosion.mIsStunOnly)) {
        mDirection = mAim.mDirection;
        agent.mInteraction.mIsThrowing = true;
        agent.SetLookDirection(mDirection, AgentLook::kTarget);
        const bool isTurning = !mStepsOut && !agent.IsFacingMoveDirection(); // a turning body moves the hand
        if (isTurning || !agent.IsFacingLookDirection()) {
            return false;
        }
        if (FliesIn(agent, way)) {
            return true;
        }
    }
    mAim = {};
    mTargets.pop_back();
    if (mTargets.empty()) {
        FindOtherMeans(agent, way, isMateBefore);
    }
    if (mStepsOut) {
        agent.SetPace(AgentBody::kWalk);
        agent.MoveToward(mDoorPoint - way * kBefore);
    }
    return false;
}

void DoorGrenadeBehavior::SkipHarmfulTargets(const GrenadeRisk& risk)
{
    constexpr int kAtOnce = 4;
    for (int i = 1; i < kAtOnce && mTargets.size() > 1 && !risk.IsSafe(mTargets.back()); ++i) {
        mAim = {};
        mTargets.pop_back();
    }
}

// Finds a throw to the next target that hurts no friends, neither there nor where an enemy might stop it.
bool DoorGrenadeBehavior::FindThrow(const HumanAI& agent, const GrenadeRisk& risk, bool isMateBefore,
                                    bool isStunOnly)
{
    const float tolerance = mThrowStyle == HumanAIInventory::kFlash ? 5 : 3; // flashbangs may miss by more
    const BFVector3 target = mTargets.back();
    const bool isSafe = risk.IsSafe(target),
               isFree = isSafe && !isMateBefore && mAim.Find(agent, target, tolerance);
    mIsWayBlocked |= isSafe && !isFree;
    mHasFreeWay |= isFree;
    if (!isFree || !risk.IsSafe(mAim.mRest)) {
        return false;
    }
    if (mTargets.size() > mPostponedCount && MayLeafStopThrow()) { // tries all other targets first
        mTargets.insert(mTargets.begin(), target);
        ++mPostponedCount;
        return false;
    }
    const bool mayBeStopped = isStunOnly && HasWaited(); // better than not throwing at all
    const bool isReady = mayBeStopped || risk.IsSafeOnItsWay(mAim);
    mWaitsForEnemy |= !isReady;
    return isReady;
}

bool DoorGrenadeBehavior::HasWaited() const
{
    constexpr float kGetsAway = 1; // time for the opener to get away
    return mTimer < kPatience - kGetsAway;
}

// No target is left. The thrower steps out only if nobody can reach one from beside the doorway.
void DoorGrenadeBehavior::FindOtherMeans(const HumanAI& agent, const BFVector3& way, bool isMateBefore)
{
    constexpr float kMakesRoom = 1.5f;
    if (!mIsWayBlocked && !mHasFreeWay) { // each target would hurt a friend
        mTimer = HasWaited() ? -1 : mTimer;
        return;
    }
    if (!mStepsOut) {
        if (std::exchange(mWaitsForEnemy, false) && mTimer > kPatience / 2) { // the enemy may soon move
            return;
        }
        if (PassOn(agent)) {
            StepBack(way, kMakesRoom);
            return;
        }
    }
    // The member who opened the door makes room first, if possible.
    mStepsOut |= mIsWayBlocked && !mHasFreeWay && (!isMateBefore || mTimer < kPatience - kMakesRoom);
}

void DoorGrenadeBehavior::Refuse(const HumanAI& agent)
{
    PostToLocalSlot(kMsgVoiceCue, agent.mSimHumanId, kCueNegative);
}

void DoorGrenadeBehavior::Announce(const HumanAI& agent)
{
    agent.mFireTeam->NoteGrenadeThrown();
    if (agent.IsCorvale()) {
        PostToLocalSlot(kMsgVoiceCue, agent.mSimHumanId, kCueFireInTheHole);
    }
}
