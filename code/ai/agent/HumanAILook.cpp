// Turning of body and head.
#include "code/ai/FireTeamAI.h"
#include "code/ai/agent/CombatController.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/behaviors/agent/FollowBehavior.h"
#include "code/ai/behaviors/agent/GuardPositionBehavior.h"
#include "code/ai/behaviors/agent/ScanBehavior.h"
#include "code/data/Chance.h"
#include "code/simulation/human/SimHuman.h"
#include "common/code/framework/BFClockMgr.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float kShortestFrame = 0.00001f;
constexpr float kMostPitch = kBFPi / 3; // limit up and down, and for the change per second

// Turns from one yaw towards another, the shorter way round.
float TurnYaw(float from, float to, float most)
{
    return WrapAngle(from + std::clamp(GetTurn(from, to), -most, most));
}

} // namespace

int HumanAI::SetLookDirection(const BFVector3& direction, int priority)
{
    if (priority >= mLook.mLookPriority) {
        mLook.mLookDirection = direction;
        mLook.mLookPriority = priority;
    }
    return priority;
}

void HumanAI::RequestLookAt(const BFVector3& point, int priority, bool isSmooth)
{
    constexpr float kTooNear = 0.01f;
    const BFVector3 way = point - GetEyePosition();
    if (way.LengthSquared() >= kTooNear * kTooNear) {
        mLook.mSmoothTurn &= isSmooth;
        SetLookDirection(way.GetNormalized(), priority);
    }
}

bool HumanAI::FaceToward(const BFVector3& point, bool isSmooth)
{
    constexpr float kTooNear = 0.02f;
    const BFVector3 way = {point.x - mFeetPosition.x, point.y - mFeetPosition.y, 0};
    if (way.LengthSquared() < kTooNear * kTooNear) {
        return true;
    }
    mLook.mSmoothTurn = isSmooth;
    mLook.mMoveDirection = way.GetNormalized();
    return IsFacingMoveDirection();
}

// Directions above or below the range of the head count as faced at its limit.
bool HumanAI::IsFacingLookDirection() const
{
    constexpr float kSame = 0.998f;
    BFVector3 wanted = mLook.mLookDirection;
    if (const float pitch = PitchOf(wanted); mLook.mSmoothTurn && std::abs(pitch) > kMostPitch) {
        wanted = DirectionFromAngles(YawOf(wanted), std::copysign(kMostPitch, pitch));
    }
    return mSimHuman && mSimHuman->GetViewDirection().Dot(wanted) > kSame;
}

bool HumanAI::IsFacingMoveDirection() const
{
    constexpr float kSame = 0.985f;
    return mSimHuman && mForward.Dot(mLook.mMoveDirection) > kSame;
}

BFVector3 HumanAI::KeepInFront(const BFVector3& direction) const
{
    constexpr float kAside = 0.01f, kForwardShare = 0.1f;
    BFVector3 level = BFVector3{direction.x, direction.y, 0}.GetNormalized();
    if (level.Dot(mForward) < kAside) {
        const float side = level.Dot(mSideAxis) < 0 ? -1.0f : 1.0f;
        level = (mSideAxis * side + level * kForwardShare).GetNormalized();
    }
    return {level.x, level.y, direction.z};
}

// Follows close targets quickly, except while sweeping over all of them.
float HumanAI::GetLookTurnRate() const
{
    constexpr float kClose = 12;
    const bool isFollowing = mCombat->IsEngaged() && !IsCurrentBehaviorType(ScanBehavior::kType);
    const OzeSimController* const target = isFollowing ? mCombat->GetTarget() : nullptr;
    return target && !target->IsDead() &&
                   BFVector3::DistanceSquared(target->GetTargetPoint(), mFeetPosition) < kClose * kClose
               ? kBFPi
               : mLook.mMaxTurnRate;
}

// A guard's view sweeps from side to side across the watched direction, never behind the guard's back.
bool HumanAI::SweepsOverWatch(float yaw) const
{
    const float watched = YawOf(mLook.mGlanceDirection);
    return mLook.mGlancing && IsCurrentBehaviorType(GuardPositionBehavior::kType) &&
           std::abs(GetTurn(mControls.mAimYaw, yaw)) >= mLook.mGlanceSpread &&
           (GetTurn(watched, yaw) >= 0) != (GetTurn(watched, mControls.mAimYaw) >= 0);
}

float HumanAI::GetSweepSide(float yaw) const
{
    return GetTurn(YawOf(mLook.mGlanceDirection), yaw) >= 0 ? 1.0f : -1.0f;
}

void HumanAI::TurnLook()
{
    const float frameTime = BFClockMgr::Get()->GetFrameTime();
    const float yaw = YawOf(mLook.mLookDirection), pitch = PitchOf(mLook.mLookDirection);
    if (!mLook.mSmoothTurn) {
        mControls.mAimYaw = yaw;
        mControls.mAimPitch = pitch;
    } else if (frameTime >= kShortestFrame) {
        const float now = mControls.mAimPitch, most = kMostPitch * frameTime;
        mControls.mAimYaw =
            SweepsOverWatch(yaw)
                ? WrapAngle(mControls.mAimYaw + GetLookTurnRate() * frameTime * GetSweepSide(yaw))
                : TurnYaw(mControls.mAimYaw, yaw, GetLookTurnRate() * frameTime);
        mControls.mAimPitch = now + std::clamp(std::clamp(pitch, -kMostPitch, kMostPitch) - now, -most, most);
    }
    if (IsFacingLookDirection()) {
        mLook.mLookPriority = AgentLook::kFree;
    }
}

void HumanAI::TurnBody()
{
    const float frameTime = BFClockMgr::Get()->GetFrameTime();
    const float yaw = YawOf(mLook.mMoveDirection);
    if (!mLook.mSmoothTurn) {
        mControls.mBodyYaw = yaw;
    } else if (frameTime >= kShortestFrame) {
        mControls.mBodyYaw = TurnYaw(mControls.mBodyYaw, yaw, mLook.mMaxTurnRate * frameTime);
    }
}

void HumanAI::IdleScan()
{
    constexpr float kTilt = kBFPi / 18;
    const float now = BFClockMgr::Get()->GetTime();
    if (BFClockMgr::Get()->GetFrameTime() == 0) {
        return;
    }
    if (mLook.mGlanceUntilFacing && IsFacingLookDirection()) {
        mLook.mGlanceUntilFacing = mLook.mGlancing = false;
        mLook.mMaxTurnRate = kBFPi;
    } else if (!mLook.mGlancing) {
        ScanWhileFollowing();
    } else if (mLook.mGlanceInterval > 0 && now > mLook.mNextGlanceTime) {
        const float yaw =
            YawOf(mLook.mGlanceDirection) + GetRandom(-mLook.mGlanceSpread, mLook.mGlanceSpread);
        const float pitch = PitchOf(mLook.mGlanceDirection) + GetRandom(-kTilt, kTilt);
        SetLookDirection(KeepInFront(DirectionFromAngles(yaw, pitch)), AgentLook::kScan);
        mLook.mNextGlanceTime = now + mLook.mGlanceInterval * GetRandom(1.4f, 5);
    }
}

// While following, looks ahead and aside alternately.
void HumanAI::ScanWhileFollowing()
{
    constexpr float kNewHeading = kBFPi / 36, kAside = 25 * kBFPi / 180, kTilt = kBFPi / 18;
    const float frameTime = BFClockMgr::Get()->GetFrameTime();
    AgentLook& look = mLook;
    if (!IsCurrentBehaviorType(FollowBehavior::kType)) {
        return;
    }
    look.mScanYawTimer -= frameTime;
    look.mScanPitchTimer -= frameTime;
    const float heading = YawOf(mCurrentLocation ? mLook.mMoveDirection : mHeading);
    const bool hasTurned = std::abs(GetTurn(look.mScanHeading, heading)) > kNewHeading;
    if (look.mScanYawTimer >= 0 && look.mScanPitchTimer >= 0 && !hasTurned) {
        return;
    }
    look.mScanHeading = heading;
    if (look.mScanYawTimer < 0) {
        look.mScanYawStraight = !look.mScanYawStraight;
        look.mScanYawSide ^= !look.mScanYawStraight;
        look.mScanYawTimer = look.mScanYawStraight ? GetRandom(3, 5.5f) : GetRandom(2, 3.5f);
    }
    if (look.mScanPitchTimer < 0) {
        look.mScanPitchLevel = !look.mScanPitchLevel;
        look.mScanPitchSide ^= !look.mScanPitchLevel;
        look.mScanPitchTimer = look.mScanPitchLevel ? GetRandom(3, 5) : GetRandom(1.5f, 3);
    }
    const float watched = mFireTeam && mBody.mPace == AgentBody::kWalk
                              ? mFireTeam->mFormation.GetWatchAngle(mFormationSlot)
                              : 0;
    const float aside = look.mScanYawStraight ? 0 : look.mScanYawSide ? kAside : -kAside;
    const float base = mSimHuman->GetStance() == kCrouched ? -kTilt : 0;
    const float pitch = look.mScanPitchLevel ? 0 : base + (look.mScanPitchSide ? kTilt : -kTilt);
    SetLookDirection(KeepInFront(DirectionFromAngles(heading + watched + aside, pitch)), AgentLook::kScan);
    look.mRescanRequested = true;
}
