// Suppression of an agent under fire, and what it does unprompted.
#include "code/ai/FireTeamAI.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/agent/HumanAIAwareness.h"
#include "code/ai/behaviors/agent/FollowBehavior.h"
#include "code/ai/behaviors/agent/GuardPositionBehavior.h"
#include "code/ai/behaviors/agent/LocationBehavior.h"
#include "code/ai/behaviors/agent/ThrowGrenadeBehavior.h"
#include "code/simulation/human/Alertness.h"
#include "code/simulation/human/Gesture.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/items/Item.h"
#include "common/code/core/BFIntersect2D.h"
#include "common/code/core/BFRandom.h"
#include "common/code/framework/BFClockMgr.h"

#include <algorithm>
#include <array>

namespace {

bool IsFighting(const SimHuman& human)
{
    return Alertness::IsCombat(human.mState.mControls.mAlertness);
}

} // namespace

// The higher the factor, the sooner an agent panics.
float HumanAI::GetSuppressionFactor() const
{
    constexpr std::array kFactors = {0.5f, 0.9f, 0.55f, 1.5f, 2.0f}; // indexed by ActorSide
    return kFactors[std::min(std::size_t(mCharacterClass), kFactors.size() - 1)];
}

void HumanAI::RaiseSuppressionByShot()
{
    constexpr float kShot = 0.04f, kSurprise = 3, kFlinches = 0.1f;
    mMood.mSuppression += kShot * GetSuppressionFactor() * (IsFighting(*mSimHuman) ? 1 : kSurprise);
    if (BFRandom::GetShared().GetFloat() < kFlinches) {
        SetGestureRequest(Gesture::kFlinch);
    }
}

void HumanAI::RaiseSuppressionSmall()
{
    constexpr float kNoise = 1 / 360.0f, kSurprise = 3;
    mMood.mSuppression += kNoise * GetSuppressionFactor() * (IsFighting(*mSimHuman) ? 1 : kSurprise);
}

void HumanAI::RaiseSuppressionByShots(int shots)
{
    constexpr float kShot = 0.25f, kSurprise = 2, kCalmed = 0.3f, kHardened = 0.05f;
    float rise = float(shots) * GetSuppressionFactor() * kShot * (IsFighting(*mSimHuman) ? 1 : kSurprise);
    if (Is(ActorSide::Terrorist)) {
        rise *= mMood.mSuppressionStage > 1 ? kHardened : kCalmed;
    }
    mMood.mSuppression += rise;
}

void HumanAI::UpdateSuppression()
{
    constexpr std::array kStages = {0.01f, 0.2f, 0.65f};
    constexpr float kMinute = 60;
    const float fall = BFRandom::GetShared().GetFloatInRange(0.75f, 1.25f);
    mMood.mSuppression -= fall * BFClockMgr::Get()->GetFrameTime() / kMinute / GetSuppressionFactor();
    mMood.mSuppression = std::clamp(mMood.mSuppression, 0.0f, 1.0f);
    const bool mayPanic = mFireTeam && mFireTeam->mEngagementMode != FireTeamAI::kCarryOn;
    const auto stage = int(std::ranges::upper_bound(kStages, mMood.mSuppression) - kStages.begin());
    const int before = mMood.mSuppressionStage;
    mMood.mSuppressionStage = std::min(stage, mayPanic ? AgentMood::kTerrified : AgentMood::kTerrified - 1);
    if (mMood.mSuppressionStage != before) {
        SetAlertness(mControls.mAlertness);
    }
    if (mayPanic && mMood.mSuppressionStage == AgentMood::kTerrified &&
        mFireTeam->mUpdateCount > FireTeamAI::kFirstUpdates && Is(ActorSide::Terrorist) &&
        IsFighting(*mSimHuman)) {
        Panic();
    }
}

// Throws a grenade, or stays in cover.
void HumanAI::Panic()
{
    constexpr float kThrowDistance = 8.1f, kThrows = 0.5f, kSpread = kBFPi / 12;
    if (KeepsPost() || IsThrowing()) { // snipers at their post hide at intervals anyway
        return;
    }
    while (!mBehaviors.IsEmpty() && mBehaviors.GetCurrent()->GetPriority() == Behavior::kOutOfAction) {
        mBehaviors.RemoveFront();
    }
    const BFVector3 ahead = GetEyePosition() + mSimHuman->GetViewDirection() * kThrowDistance;
    int lean = 0;
    const bool hasJustFailed = mMood.mGrenadeTimer > AgentMood::kGrenadeInterval;
    if (CountGrenades() > 0 && !hasJustFailed && BFRandom::GetShared().GetFloat() < kThrows &&
        CanSeePointWithLean(ahead, lean)) {
        mBehaviors.PushFront(ThrowGrenadeBehavior::At(ahead, lean));
        SetAlertness(Alertness::kGivenUp);
        return;
    }
    const SimHuman* const threat = mAwareness->GetPrimaryThreat();
    const CoverPlace cover = GetCoverPoint();
    if (threat && cover && cover.mPoint->IsPointInArc(threat->GetTargetPoint()) &&
        !IsCurrentBehaviorType(GuardPositionBehavior::kType)) {
        auto guard = GuardPositionBehavior::Watching(threat->GetPosition(), kSpread);
        guard->mPriority = Behavior::kOutOfAction;
        mBehaviors.PushFront(guard);
    }
}

void HumanAI::CheckLineOfFire()
{
    constexpr float kTooNear = 0.1f, kFar = 10, kAside = 2, kAngle = kBFPi / 4;
    const float now = BFClockMgr::Get()->GetTime();
    const bool isFree = mBehaviors.IsEmpty() || IsCurrentBehaviorType(LocationBehavior::kType) ||
                        IsCurrentBehaviorType(FollowBehavior::kType) ||
                        IsCurrentBehaviorType(GuardPositionBehavior::kType);
    if (!isFree || !mSimHuman->mInventory.GetSelectedItem()) {
        mMood.mTeammateInLineOfFire = false;
        return;
    }
    if (now < mMood.mNextLineOfFireCheck) {
        return;
    }
    const BFVector3& view = mSimHuman->GetViewDirection();
    const BFVector2 level = BFVector3{view.x, view.y, 0}.GetNormalized().XY();
    mMood.mTeammateInLineOfFire =
        std::ranges::any_of(mFireTeam->GetMembers(), [&](const BFRef<HumanAI>& mate) {
            const BFVector3 way = mate->mPosition - mPosition;
            const float distance = way.LengthSquared();
            return mate.Get() != this && mate->mSimHuman && distance >= kTooNear * kTooNear &&
                   distance <= kFar * kFar && std::abs(level.Cross(way.XY())) <= kAside &&
                   AngleBetween(way.GetNormalized(), view) <= kAngle;
        });
    mMood.mNextLineOfFireCheck = now + BFRandom::GetShared().GetFloatInRange(0.5f, 1.25f);
}

void HumanAI::UpdateFidget()
{
    const HumanControls& now = mSimHuman->mState.mControls;
    if (!mFireTeam->mThreats.IsEmpty() || IsPlayer() || mMood.mCaptive || now.mStance == kProne ||
        IsLeaning() || now.mAlertness > Alertness::kWary) {
        return;
    }
    if (mMood.mFidgetTimer > mMood.mFidgetInterval) {
        mMood.mFidgetInterval = BFRandom::GetShared().GetFloatInRange(7, 20);
        SetGestureRequest(Gesture::kFidget);
        mMood.mFidgetTimer = 0;
    }
    mMood.mFidgetTimer = now.IsMoving() ? 0 : mMood.mFidgetTimer + BFClockMgr::Get()->GetFrameTime();
}

// Teammates duck when the player fires past them.
void HumanAI::UpdateAutoCrouch()
{
    constexpr float kInterval = 0.25f, kPatience = 2, kWidth = 1, kRange = 40;
    const HumanAI* const player = mFireTeam->GetFirstPlayerMember();
    if (!player || player == this) {
        return;
    }
    BFRandom& random = BFRandom::GetShared();
    const float now = BFClockMgr::Get()->GetTime(), frameTime = BFClockMgr::Get()->GetFrameTime();
    mMood.mEngagedTime += frameTime;
    mMood.mDisengagedTime += frameTime;
    const Item* const weapon = player->mSimHuman->mInventory.GetSelectedItem();
    const bool isFiring = weapon && weapon->IsInUse();
    if (!isFiring && now - mMood.mLastCoverCheck < kInterval) {
        return;
    }
    mMood.mLastCoverCheck = now;
    if (!KeepsCrouchMode()) {
        StopTakingCover();
        return;
    }
    const BFVector2 start = player->mPosition.XY(),
                    end = start + player->mSimHuman->GetViewDirection().XY() * kRange;
    const bool isInTheWay = PointSegmentDistanceSquared2D(mPosition.XY(), start, end) < kWidth * kWidth;
    if (isInTheWay && (isFiring || !mFireTeam->mThreats.IsEmpty())) {
        mMood.mDisengagedTime = 0;
        if (mMood.mTakingCover && mBody.mStance == kCrouched) {
            return;
        }
        mMood.mCoverDelay = mMood.mCoverDelay == 0 ? random.GetFloatInRange(0, 2) : mMood.mCoverDelay;
        if (isFiring || mMood.mCoverDelay + kPatience < mMood.mEngagedTime) {
            StartTakingCover();
        }
    } else if (!mMood.mTakingCover) {
        mMood.mEngagedTime = 0;
    } else {
        mMood.mCoverDelay = mMood.mCoverDelay == 0 ? random.GetFloatInRange(1, 3) : mMood.mCoverDelay;
        if (mMood.mCoverDelay + kPatience < mMood.mDisengagedTime) {
            StopTakingCover();
        }
    }
}

void HumanAI::StartTakingCover()
{
    if (!mMood.mTakingCover || mBody.mStance != kCrouched) {
        mBody.mStanceAfterDucking = mBody.mStance;
        mBody.mStanceTime = BFClockMgr::Get()->GetTime() + AgentBody::kAtOnce;
        mBody.mStance = mBody.mStanceLocked ? mBody.mStance : std::uint32_t(kCrouched);
        mMood.mTakingCover = true;
    }
    mMood.mEngagedTime = mMood.mDisengagedTime = mMood.mCoverDelay = 0;
}

void HumanAI::StopTakingCover()
{
    if (mMood.mTakingCover && !IsSettledAtCoverPoint()) {
        mMood.mTakingCover = false;
        SetStance(KeepsCrouchMode() ? mBody.mStanceAfterDucking : std::uint32_t(kStanding));
    }
    mMood.mEngagedTime = mMood.mDisengagedTime = mMood.mCoverDelay = 0;
}
