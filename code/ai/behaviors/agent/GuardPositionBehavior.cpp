#include "code/ai/behaviors/agent/GuardPositionBehavior.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/agent/CombatController.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/agent/HumanAIAwareness.h"
#include "code/ai/agent/HumanAIInventory.h"
#include "code/ai/behaviors/BehaviorStream.h"
#include "code/ai/behaviors/agent/SuppressFireBehavior.h"
#include "code/ai/behaviors/team/TeamSuppressBehavior.h"
#include "code/data/Chance.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/motion/HumanMotionSlot.h"
#include "common/code/framework/BFClockMgr.h"

BFRef<GuardPositionBehavior> GuardPositionBehavior::Watching(const BFVector3& point, float spread)
{
    auto guard = MakeBehavior<GuardPositionBehavior>();
    guard->mWatchPoint = point;
    guard->mSpread = spread;
    return guard;
}

void GuardPositionBehavior::Set(const BFVector3& point, const BFVector3& direction, float spread)
{
    mWatchPoint = point;
    mWatchDirection = direction;
    mSpread = spread;
}

void GuardPositionBehavior::Exchange(BehaviorStream& stream)
{
    stream(mState, mWatchPoint, mWatchDirection, mSpread, mFireTimer, mExposeTimer, mEndTime, mFiring,
           mThreatCheckTimer, mNoNoiseCheck, mEndWhenUnaware);
}

void GuardPositionBehavior::Watch(HumanAI& agent) const
{
    agent.StartGlanceSequence(mWatchDirection, mSpread, GetRandom(mGlanceMin, mGlanceMax));
}

BehaviorOutcome GuardPositionBehavior::ProcessAgent(HumanAI& agent)
{
    constexpr float kTooNear = 0.01f;
    mFiring = false;
    if ((mEndTime > kForGood && BFClockMgr::Get()->GetTime() > mEndTime) ||
        (mEndWhenUnaware && agent.mAwareness->GetContactCount() == 0)) {
        return true;
    }
    if (agent.mSimHuman->GetStance() == kProne) {
        return false;
    }
    agent.mInventory->mWeaponPreference = agent.GetCombatWeaponPreference();
    if (mState == 0) {
        mState = 1;
        const BFVector3 way = {mWatchPoint.x - agent.mPosition.x, mWatchPoint.y - agent.mPosition.y, 0};
        mWatchDirection = way.LengthSquared() < kTooNear * kTooNear ? agent.mForward : way.GetNormalized();
        agent.mLook.mMoveDirection = mWatchDirection;
        Watch(agent);
        mFireTimer = mExposeTimer = 0;
        return false;
    }
    if (Suppress(agent)) {
        return false;
    }
    if (!agent.mLook.mGlancing) {
        Watch(agent);
    }
    LookForThreats(agent);
    if (agent.GetCoverPoint() && !agent.IsMotionActive(HumanMotionSlot::kTurn)) {
        FireFromCover(agent);
    }
    return false;
}

bool GuardPositionBehavior::Suppress(HumanAI& agent)
{
    constexpr float kAlmostOver = 4, kRecent = 10, kFreeAngle = kBFPi / 6;
    const FireTeamAI& team = *agent.mFireTeam;
    if (team.mSecondaryMode != FireTeamAI::kSuppress &&
        !team.mBehaviors.IsCurrentType(TeamSuppressBehavior::kType)) {
        mSubList.Clear();
        return false;
    }
    const float now = BFClockMgr::Get()->GetTime();
    mThreatCheckTimer -= BFClockMgr::Get()->GetFrameTime();
    if (mThreatCheckTimer <= 0 && (mEndTime < 0 || mEndTime - now > kAlmostOver)) {
        mThreatCheckTimer = GetRandom(3, 5);
        const Threat* const threat =
            team.mThreats.FindInCone(agent.mPosition, mWatchDirection, mSpread, now - kRecent);
        if (threat && agent.IsPathClear(threat->mPosition, kFreeAngle)) {
            const float duration = GetRandom(5, 10);
            mSubList.PushFront(
                SuppressFireBehavior::At(threat->mPosition + FireTeamAI::kAimHeight, now + duration));
            mThreatCheckTimer += duration;
        }
    }
    if (mSubList.IsEmpty()) {
        return false;
    }
    mSubList.ProcessAgent(agent);
    return true;
}

void GuardPositionBehavior::LookForThreats(HumanAI& agent) const
{
    constexpr float kMemory = 120, kSameWay = 0.999f, kClose = 2;
    const FireTeamAI& team = *agent.mFireTeam;
    const float now = BFClockMgr::Get()->GetTime();
    if (const Threat* const threat =
            team.mThreats.FindInCone(agent.mPosition, mWatchDirection, mSpread, now - kMemory)) {
        if (!agent.mCombat->IsEngaged() && agent.mLook.mGlanceDirection.Dot(mWatchDirection) <= kSameWay) {
            Watch(agent);
            agent.RequestLookAt(threat->mPosition + FireTeamAI::kAimHeight, AgentLook::kAim, true);
        }
        return;
    }
    const Threat* const near = mNoNoiseCheck ? nullptr : team.mThreats.GetNearest(agent.mPosition);
    if (!near || BFVector3::DistanceSquared(near->mPosition, agent.mPosition) >= kClose * kClose ||
        !agent.IsInAITeam()) {
        return;
    }
    const BFVector3 way = near->mPosition - agent.mPosition;
    if (AngleBetweenDirections({way.x, way.y, 0}, agent.mLook.mGlanceDirection) > mSpread) {
        agent.mLook.mGlanceDirection = BFVector3{way.x, way.y, 0}.GetNormalized();
        agent.RequestLookAt(near->mPosition + FireTeamAI::kAimHeight, AgentLook::kScan, true);
    }
}

// Leans out for a while, fires, and hides again. Under suppression, hides for longer and fires for less time.
void GuardPositionBehavior::FireFromCover(HumanAI& agent)
{
    constexpr float kStress = 1.5f;
    const SimHuman* const threat = agent.mAwareness->GetPrimaryThreat()
                                       ? agent.mAwareness->GetPrimaryThreat()
                                       : agent.mAwareness->GetContactSource(0);
    const CoverPlace cover = agent.GetCoverPoint();
    const bool isLow = !cover.mPoint->mIsHigh;
    if (isLow && agent.mBody.mStanceLocked) { // can't crouch
        mFiring = true;
        return;
    }
    if (!threat || !cover.mPoint->IsPointInArc(threat->GetTargetPoint())) {
        if (isLow && agent.IsSettledAtCoverPoint()) {
            agent.SetStance(kCrouched);
        }
        return;
    }
    const float frameTime = BFClockMgr::Get()->GetFrameTime(), stress = agent.mMood.mSuppression;
    const bool wantsReload = agent.mInventory->IsMagazineLow() && agent.mSimHuman->CanReload();
    const bool canFire = agent.mInventory->mReady && !wantsReload && !agent.mMood.mTeammateInLineOfFire &&
                         !agent.IsMotionActive(HumanMotionSlot::kReload);
    if (mExposeTimer > 0) {
        mExposeTimer -= frameTime;
        if (mExposeTimer <= 0 || !canFire) {
            mExposeTimer = 0;
            mFireTimer = GetRandom(1.5f, 2) + kStress * stress;
        }
    } else {
        mFireTimer -= frameTime;
        if (wantsReload) {
            agent.RequestReload();
        }
        if (mFireTimer <= 0 && canFire) {
            mExposeTimer = GetRandom(1.5f, 2.5f) + kStress * (1 - stress);
            agent.ChooseCoverPeekKind();
        }
    }
    if (mExposeTimer > 0) {
        mFiring = agent.PeekFromCover(threat->GetTargetPoint()) || cover.mPoint->mValue == 0;
        agent.FaceToward(threat->GetTargetPoint(), true);
        agent.RequestLookAt(threat->GetTargetPoint(), AgentLook::kScan, true);
    } else if (isLow) {
        agent.SetStance(kCrouched);
    }
}
