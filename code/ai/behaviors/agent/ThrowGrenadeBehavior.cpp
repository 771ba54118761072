#include "code/ai/behaviors/agent/ThrowGrenadeBehavior.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/agent/HumanAIInventory.h"
#include "code/ai/behaviors/BehaviorStream.h"
#include "code/ai/behaviors/agent/GrenadeRisk.h"
#include "code/ai/behaviors/team/GrenadeOrderBehavior.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/ThrowPath.h"
#include "code/simulation/human/Alertness.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/items/ProjectileItem.h"
#include "code/simulation/motion/HumanMotionSlot.h"
#include "code/sound/VoiceCues.h"
#include "common/code/core/BFRandom.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/OzeMessageMgr.h"
#include "common/code/simcore/BFFilterWord.h"
#include "common/code/simcore/BFSimScene.h"

namespace {

constexpr float kLongestHold = 2, kRecoveryTime = 0.5f, kPatience = 5;
constexpr float kLongestWait = 1.5f; // an ordered throw waits for the player to get away
constexpr float kLongestStep = 0.3f; // seconds that the last steps to the exact place may take
constexpr float kNextDecision = 8;   // seconds until another throw is considered after a failed one

} // namespace

BFRef<ThrowGrenadeBehavior> ThrowGrenadeBehavior::At(const BFVector3& target, int lean)
{
    auto behavior = MakeBehavior<ThrowGrenadeBehavior>();
    behavior->mTarget = target;
    behavior->mLean = std::int8_t(lean);
    return behavior;
}

void ThrowGrenadeBehavior::Exchange(BehaviorStream& stream)
{
    stream(mStep, mTarget, mTimer, mLauncher, mNoFacing, mLean, mGrenadeType, mHumanId, mSkipChecks);
    if (stream.IsReading() && mStep == kHolding) {
        mStep = kAiming; // takes aim again
    }
}

BehaviorOutcome ThrowGrenadeBehavior::ProcessAgent(HumanAI& agent)
{
    mHumanId = agent.mSimHumanId;
    agent.mInteraction.mIsThrowing = true;
    mTargetRoom = mTargetRoom ? mTargetRoom : BFSimScene::Get()->FindRoomBelow(mTarget);
    if (!mTargetRoom || (mStep == kStart && !Begin(agent))) {
        return Finish(agent);
    }
    mTimer -= BFClockMgr::Get()->GetFrameTime();
    if (mStep == kThrowing && mAim.mDirection.IsZero()) { // the game was loaded: the aim isn't saved
        mAim.mDirection = agent.mSimHuman->GetViewDirection();
    }
    if (mStep < kRecovering) {
        agent.SetLookDirection(mAim.mDirection.IsZero() ? agent.AimDirectionWithDrop(mTarget)
                                                        : mAim.mDirection,
                               AgentLook::kTask);
        agent.mLook.mMoveDirection =
            BFVector3{mTarget.x - agent.mPosition.x, mTarget.y - agent.mPosition.y, 0}.GetNormalized();
        agent.Lean(mLean);
        if (mPlace && mStep < kHolding && mTimer > -kLongestStep) {
            agent.SetPace(AgentBody::kWalk);
            agent.MoveToward(*mPlace);
        }
    }
    if (agent.IsCorvale()) { // throws over the cover, then ducks behind it
        agent.SetStance(mStep < kRecovering ? kStanding : kCrouched);
    }
    switch (mStep) {
    case kWaiting: // runs only after any walk into cover
        mStep = kAiming;
        return false;
    case kAiming:
        return Aim(agent) ? BehaviorOutcome(false) : Finish(agent);
    case kHolding:
        if (mTimer < 0 || mAim.IsSwung(agent)) {
            mStep = kThrowing;
            mTimer = 0.25f;
        } else {
            agent.PressTrigger();
        }
        return false;
    case kThrowing:
        if (mTimer <= 0 && !agent.IsMotionActive(HumanMotionSlot::kUseItem)) {
            if (mGrenades == agent.CountGrenades()) {
                return Finish(agent); // the hand was behind a wall
            }
            mStep = kRecovering;
            mTimer = agent.IsCorvale() ? ThrowAim::GetFuse(agent) : kRecoveryTime; // the squad stays in cover
        }
        return false;
    default:
        return mTimer < 0 ? Finish(agent) : BehaviorOutcome(false);
    }
}

bool ThrowGrenadeBehavior::Begin(HumanAI& agent)
{
    if (!mSkipChecks && !CanThrowAt(mTarget, mTargetRoom, agent, mLean)) {
        agent.mMood.mGrenadeTimer = kNextDecision;
        return false;
    }
    agent.mInventory->mItemKind = mGrenadeType;
    mStep = kWaiting;
    mLauncher = !agent.IsCorvale() && agent.HasLauncher();
    BFRandom& random = BFRandom::GetShared();
    mTimer = mLauncher ? random.GetFloatInRange(2, 3) : random.GetFloatInRange(0.5f, 1);
    if (mLauncher) {
        SimQueries::SnapToFloor(mTarget);
    }
    return true;
}

bool ThrowGrenadeBehavior::Aim(HumanAI& agent)
{
    const bool isReady = mLauncher ? agent.mInventory->mReady : agent.mInventory->mItemReady;
    const bool isOrdered = agent.mFireTeam->mBehaviors.IsCurrentType(GrenadeOrderBehavior::kType);
    mWaited += isReady && mTimer < 0 ? BFClockMgr::Get()->GetFrameTime() : 0;
    if (mTimer < -kPatience || (isOrdered && mWaited > kLongestWait)) {
        if (agent.IsCorvale() && !isOrdered) {
            PostToLocalSlot(kMsgVoiceCue, agent.mSimHumanId, kCueNegative);
        }
        return false;
    }
    if (!isReady || mTimer >= 0) {
        return true;
    }
    if (!agent.IsCorvale()) { // guards throw at full strength
        mAim = {agent.AimDirectionWithDrop(mTarget), OzeGameConstants::kMaxThrowSpeed};
    } else if (!mAim.Find(agent, mTarget, ThrowAim::kTolerance) ||
               !SimQueries::HasLineOfSight(*agent.mSimHuman, agent.mSimHuman->GetThrowPoint())) {
        return !isOrdered || mWaited < kLongestWait / 3; // else another place is tried
    }
    agent.SetLookDirection(mAim.mDirection, AgentLook::kTask);
    if (!mNoFacing && !agent.IsFacingLookDirection()) {
        return true;
    }
    if (agent.IsCorvale() && !SparesFriends(agent)) { // the player may still get away
        return !isOrdered || mWaited < kLongestWait / 3 || SparesFriends(agent, false);
    }
    if (!mSkipChecks && !CheckThrow(agent)) {
        agent.mMood.mGrenadeTimer = kNextDecision;
        return false;
    }
    agent.mFireTeam->NoteGrenadeThrown();
    if (mLauncher) {
        agent.FireAt(mTarget);
        mStep = kRecovering;
        mTimer = 0.1f;
        return true;
    }
    agent.PressTrigger();
    mGrenades = agent.CountGrenades();
    if (agent.IsCorvale()) {
        PostToLocalSlot(kMsgVoiceCue, agent.mSimHumanId, kCueFireInTheHole);
    }
    mStep = kHolding;
    mTimer = kLongestHold;
    return true;
}

bool ThrowGrenadeBehavior::CanThrowAt(const BFVector3& target, BFSimRoom* room, const HumanAI& agent,
                                      int lean)
{
    constexpr float kBack = 0.3f, kCloseEnough = 4, kFarEnough = 8;
    if (!agent.mFireTeam->IsRoomUnoccupied(target, room, agent)) {
        return false;
    }
    const BFVector3 eye = agent.GetLookFromPosition(lean), direction = (target - eye).GetNormalized();
    const BFVector3 from = eye - direction * kBack;
    const float distance = BFVector3::Distance(from, target);
    BFRayCastResult hit;
    return !BFSimScene::Get()->CastRay({from, direction}, hit, distance, agent.mSimHuman,
                                       kLetsThrownThingsThrough) ||
           (hit.mRoom == room && std::abs(hit.mDistance - distance) <= kCloseEnough &&
            hit.mDistance >= kFarEnough);
}

// Whether the grenade lands near enough to the target and far enough from the thrower.
bool ThrowGrenadeBehavior::CheckThrow(const HumanAI& agent) const
{
    constexpr float kNear = 8;
    if (mLauncher) {
        return CanThrowAt(mTarget, mTargetRoom, agent, mLean);
    }
    const ThrowPath path(*agent.mSimHuman, agent.mSimHuman->GetThrowPoint(), mAim.mDirection * mAim.mSpeed,
                         ThrowAim::GetFuse(agent));
    if (path.MeetsSomebody(*agent.mSimHuman, mTarget)) {
        return false;
    }
    return agent.mInventory->HasSmoke() || !path.HasHit() ||
           (BFVector3::Distance(path.GetEnd(), agent.mPosition) >= kNear &&
            BFVector3::Distance(path.GetEnd(), mTarget) < kNear);
}

// With the current stance and view, the grenade may hit the edge of a doorway or a person in its path.
bool ThrowGrenadeBehavior::FliesAsAimed(const HumanAI& agent) const
{
    constexpr float kOff = 1;
    const SimHuman& human = *agent.mSimHuman;
    const ThrowPath path(human, human.GetThrowPoint(), human.GetViewDirection() * mAim.mSpeed,
                         ThrowAim::GetFuse(agent));
    return BFVector3::Distance(path.GetEnd(), mAim.mLanding) < kOff && !path.MeetsSomebody(human, mTarget);
}

bool ThrowGrenadeBehavior::SparesFriends(const HumanAI& agent, bool sparesPlayers) const
{
    const ProjectileItem* const grenade = ThrowAim::GetItem(agent);
    const ExplosionData explosion = grenade ? grenade->GetProjectile().mExplosion : ExplosionData();
    if (explosion.IsHarmless()) {
        return true;
    }
    const FireTeamAI& team = *agent.mFireTeam;
    if (team.mBehaviors.IsCurrentType(GrenadeOrderBehavior::kType)) { // the order sends the others away
        GrenadeRisk risk(agent, std::nullopt, explosion);
        if (sparesPlayers) {
            risk.SparePlayers();
        }
        return risk.IsSafe(mAim.mRest) && risk.IsSafeOnItsWay(mAim) && FliesAsAimed(agent);
    }
    const GrenadeRisk risk(agent, agent.mFeetPosition, explosion);
    return risk.IsSafeIfShort(mAim.mRest, agent.mPosition) && risk.IsSafeOnItsWay(mAim);
}

BehaviorOutcome ThrowGrenadeBehavior::Finish(HumanAI& agent) const
{
    agent.mInteraction.mIsThrowing = false;
    if (agent.Is(ActorSide::Terrorist)) {
        agent.SetAlertness(Alertness::kWary);
    }
    if (agent.IsCorvale()) {
        agent.SetStance(kStanding);
    }
    return true;
}
