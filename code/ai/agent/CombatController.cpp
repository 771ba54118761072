#include "code/ai/agent/CombatController.h"

#include "code/ai/FireTeamAI.h"
#include "code/ai/OzeAIMgr.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/agent/HumanAIAwareness.h"
#include "code/ai/agent/HumanAIInventory.h"
#include "code/ai/behaviors/agent/GuardPositionBehavior.h"
#include "code/ai/behaviors/agent/LocationBehavior.h"
#include "code/ai/behaviors/agent/SniperBehavior.h"
#include "code/ai/behaviors/agent/TakeCoverBehavior.h"
#include "code/ai/behaviors/agent/WatchPointBehavior.h"
#include "code/data/Chance.h"
#include "code/data/UserProfile.h"
#include "code/effects/OzeEffectsMgr.h"
#include "code/main/OzeRulesMgr.h"
#include "code/simulation/human/Alertness.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/items/Firearm.h"
#include "code/simulation/motion/HumanMotionSlot.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameObjectMgr.h"

#include <algorithm>

namespace {

float GetNow()
{
    return BFClockMgr::Get()->GetTime();
}

// Aiming takes longer at distant targets.
float GetAimDelay(float distance)
{
    constexpr float kShare = 0.05f, kLeast = 0.2f;
    return (GetRandom(0, 0.25f) + OzeGameConstants::kAimDelayPerUnit * distance +
            OzeGameConstants::kAimDelay) *
           std::clamp(kShare * distance, kLeast, 1.0f);
}

std::int16_t GetMovementChance(const SimHuman& human, std::int16_t shuffles, std::int16_t walks,
                               std::int16_t runs)
{
    const HumanControls& controls = human.mState.mControls;
    return std::int16_t(!controls.IsMoving()                 ? 0
                        : (controls.mKeys & kSpeedRun) != 0  ? runs
                        : (controls.mKeys & kSpeedSlow) != 0 ? shuffles
                                                             : walks);
}

} // namespace

void CombatController::Reset()
{
    if (mPaceForced && !mOwner->mBody.mPaceLocked) {
        mOwner->mBody.mPace = mSavedPace;
    }
    *this = CombatController(*mOwner);
}

void CombatController::SetPaceAfterFight(int pace)
{
    (mPaceForced ? mSavedPace : mOwner->mBody.mPace) = pace;
}

OzeSimController* CombatController::GetTarget() const
{
    return mFought >= 0 ? BFGameObjectMgr::Find<SimHuman>(mFought)
           : mEngaged   ? mOwner->mAwareness->GetPrimaryThreat()
                        : nullptr;
}

void CombatController::Start(std::int32_t first)
{
    Reset();
    mEngaged = true;
    mFought = first;
}

// A target that is out of sight is kept until there is another one.
SimHuman* CombatController::ChooseTarget()
{
    SimHuman* const target =
        mTargetId >= 0 ? BFGameObjectMgr::Find<SimHuman>(mTargetId) : mOwner->mAwareness->GetPrimaryThreat();
    mFought = target ? target->GetObjectID() : mFought;
    return BFGameObjectMgr::Find<SimHuman>(mFought);
}

void CombatController::LetGo()
{
    mOwner->FindWayAnew();
    mEngaged = false;
}

void CombatController::Update()
{
    constexpr float kLongest = 15;
    SimHuman* const human = mOwner->mSimHuman;
    FireTeamAI* const team = mOwner->mFireTeam;
    if (!human || !team) {
        return;
    }
    team->RaiseAlert();
    if (mOwner->IsThrowing()) {
        return;
    }
    SimHuman* const target = ChooseTarget();
    if (!mOwner->HasWeapon() || !target || target->IsDead() || !mOwner->IsEnemy(*target)) {
        LetGo();
        return;
    }
    if (team->mSecondaryMode == FireTeamAI::kHoldFire && mOwner->IsCorvale() && !mOwner->GetCoverPoint() &&
        !IsTargetedBy(*target)) {
        return;
    }
    const Behavior* const task = mOwner->mBehaviors.GetCurrent();
    if (!mPaceForced && (!task || task->AllowsPaceChange())) {
        mSavedPace = mOwner->mBody.mPace;
        mOwner->SetPace(AgentBody::kWalk);
        mPaceForced = true;
    }
    if (mEpisodeStart > 0 && mEpisodeStart + kLongest < GetNow()) {
        LetGo();
        SetTarget(AgentLink::kNobody);
    } else if (!SeekCover(*target)) {
        Fight(*target);
    }
}

bool CombatController::IsTargetedBy(const SimHuman& target) const
{
    const HumanAI* const agent = OzeAIMgr::Get()->GetHumanAIForSimHuman(&target);
    return agent && agent->mCombat->IsEngaged() && agent->mCombat->GetTarget() == mOwner->mSimHuman;
}

// Seeks cover at most once, at the start of a fight.
bool CombatController::SeekCover(const SimHuman& target)
{
    constexpr float kRadius = 10.01f;
    const FireTeamAI& team = *mOwner->mFireTeam;
    mCoverDone |= !team.mBehaviors.IsEmpty() || team.mEngagementMode == FireTeamAI::kCarryOn ||
                  !mOwner->CanAct() || mOwner->IsCurrentBehaviorType(TakeCoverBehavior::kType);
    if (mCoverDone || mOwner->IsSettledAtCoverPoint() || mOwner->mSimHuman->GetStance() == kCrouched ||
        !mOwner->mRoom || !mOwner->mRoom->GetCoverPoint(0)) {
        return false;
    }
    mOwner->mBehaviors.PushFront(TakeCoverBehavior::From(target.GetPosition(), kRadius));
    mCoverDone = true;
    return true;
}

void CombatController::Fight(SimHuman& target)
{
    mAimPoint = ComputeAimPoint();
    mOwner->RequestLookAt(mAimPoint, AgentLook::kAim, true);
    HumanAIInventory& inventory = *mOwner->mInventory;
    const int preference = mOwner->GetCombatWeaponPreference();
    if (inventory.mWeaponPreference != preference) {
        inventory.mWeaponPreference = preference;
        mState = kBegin;
        return;
    }
    mOwner->mLook.mGlancing = false;
    if (!inventory.mReady) {
        mState = kBegin;
        return;
    }
    if (mOwner->IsMotionActive(HumanMotionSlot::kTurn) || IsHiding()) {
        return;
    }
    CheckLineOfFire(target);
    mOwner->RecordStimulus(target.GetObjectID(), target.GetTargetPoint());
    const bool isDown = mOwner->IsSettledAtCoverPoint() && mOwner->mSimHuman->GetStance() == kCrouched;
    const bool firesBlindly = isDown && mOwner->mMood.mSuppressionStage > 1; // aims at the last known point
    if (mIsTargetCovered || (!mOwner->mAwareness->IsSourceIdentified(&target) && !firesBlindly)) {
        mState = kOutOfSight;
    }
    Step(target);
}

// A guard in cover fires only while leaning out.
bool CombatController::IsHiding() const
{
    const CoverPlace cover = mOwner->GetCoverPoint();
    const bool isBrave =
        !mOwner->IsCorvale() && mOwner->mSimHuman->mState.mControls.mAlertness >= Alertness::kUnderFire;
    return cover && mOwner->IsSettledAtCoverPoint() && cover.mPoint->mValue != 0 &&
           cover.mPoint->IsPointInArc(mAimPoint) &&
           mOwner->IsCurrentBehaviorType(GuardPositionBehavior::kType) &&
           !static_cast<const GuardPositionBehavior*>(mOwner->mBehaviors.GetCurrent())->IsFiring() &&
           !isBrave;
}

void CombatController::CheckLineOfFire(const SimHuman& target)
{
    constexpr float kTooNear = 0.01f, kFriendRadius = 0.5f, kPatience = 1.5f;
    if (mState == kStepAside) {
        mState = mOwner->mWay.mGiveWayTimer <= 0 ? kBegin : kStepAside;
        return;
    }
    if (mState == kWaiting) {
        return;
    }
    const BFVector3 aim = target.GetTargetPoint();
    if (BFVector3::DistanceSquared(aim, mOwner->mSimHuman->GetWeaponPointWorld()) < kTooNear * kTooNear) {
        mState = kBegin;
        return;
    }
    if (mOwner->IsCurrentBehaviorType(SniperBehavior::kType)) {
        return;
    }
    const SimHuman* const mate = mOwner->FindFriendInLineOfFire(aim, kFriendRadius);
    mFriend = mate ? mate->GetObjectID() : -1;
    if (!mate) {
        return;
    }
    const bool waits = mOwner->Is(ActorSide::Terrorist) || mOwner->Is(ActorSide::Mercenary);
    mState = waits ? kWaiting : kStepAside;
    mWaitTime = kPatience;
}

void CombatController::Step(SimHuman& target)
{
    switch (mState) {
    case kBegin:
        if (mEpisodeStart < 0) {
            mOwner->ResetChances();
            mEpisodeStart = GetNow();
        }
        BeginEngagement();
        break;
    case kAiming:
        WaitForAim();
        break;
    case kSingleShots:
        if (mOwner->IsFacingLookDirection()) {
            FireAimed();
        }
        break;
    case kWindUp:
        if (mOwner->IsFacingLookDirection() && GetNow() - mStateTime >= OzeGameConstants::kAimDelay) {
            mState = kBurst;
            mShotDue = true;
        }
        break;
    case kBurst:
        FireBurst();
        break;
    case kStepAside:
        StepAside();
        break;
    case kOutOfSight:
        mEpisodeStart = mEpisodeStart < 0 ? GetNow() : mEpisodeStart;
        if (!mIsTargetCovered && mOwner->mAwareness->IsSourceIdentified(&target)) {
            mReferenceTime = -1;
            mOwner->ResetChances();
            mState = kBegin;
        }
        break;
    case kWaiting:
        mWaitTime -= BFClockMgr::Get()->GetFrameTime();
        mState = mWaitTime < 0 ? kBegin : kWaiting;
        break;
    }
}

void CombatController::StepAside()
{
    constexpr float kTime = 0.3f;
    if (mOwner->IsCurrentBehaviorType(LocationBehavior::kType) ||
        mOwner->IsCurrentBehaviorType(WatchPointBehavior::kType) || mOwner->mWay.mGiveWayTimer > 0) {
        return;
    }
    mOwner->SetWayLeader(OzeAIMgr::Get()->FindAgent(mFriend));
    mOwner->ChooseGiveWayDirection();
    mOwner->mWay.mGiveWayTimer = kTime;
}

void CombatController::BeginEngagement()
{
    constexpr float kSmoke = 0.5f; // enough to hide the target
    mStateTime = GetNow();
    const OzeSimController* const target = GetTarget();
    mTargetObscured |= target && OzeEffectsMgr::Get()->IsPointObscured(mOwner->mSimHuman->GetViewPoint(),
                                                                       target->GetTargetPoint(), kSmoke);
    if (PrefersBursts()) {
        BeginBurst();
    } else {
        BeginAim();
    }
}

bool CombatController::PrefersBursts() const
{
    if (!mOwner->mInventory->mFullAutoAvailable) {
        return false;
    }
    if (mAdvance || mTargetObscured) {
        return true;
    }
    switch (ActorSide(mOwner->mCharacterClass)) {
    case ActorSide::Terrorist:
        return !mOwner->IsSettledAtCoverPoint() || mOwner->mMood.mSuppressionStage > 1;
    case ActorSide::Mob:
        return mOwner->mSimHuman->mState.mControls.mAlertness != Alertness::kGivenUp;
    default:
        return false;
    }
}

// Prefers the chest, or else another part that is visible and can be hit.
void CombatController::ChooseAimKind(const SimHuman& target)
{
    constexpr int kChest = 5;
    static constexpr std::array kHeadFirst = {kChest, 0, 1, 2, 3, 4}, kHeadLast = {kChest, 1, 2, 3, 4, 0};
    const std::uint8_t parts = mOwner->mAwareness->GetVisibleParts(target);
    const auto& order = mOwner->Is(ActorSide::Mob) ? kHeadLast : kHeadFirst;
    const auto part = std::ranges::find_if(order, [&](int each) {
        return (parts == 0 || (parts & 1 << each) != 0) && mOwner->CanHit(target.GetSightPoint(each));
    });
    mIsTargetCovered = part == order.end();
    mAimKind = mIsTargetCovered ? kChest : *part;
    mAimKindTime = GetNow();
}

BFVector3 CombatController::ComputeAimPoint()
{
    constexpr float kInterval = 0.3f;
    constexpr std::int16_t kHeadShot = -20;
    const auto* const target = static_cast<const SimHuman*>(GetTarget());
    if (!target) {
        return mAimPoint;
    }
    if (GetNow() - mAimKindTime > kInterval) {
        ChooseAimKind(*target);
    }
    GameSetCounters& chances = mOwner->mSimHuman->mChances;
    chances.mChances[GameSetCounters::kAimAdjustment] = mAimKind == 0 ? kHeadShot : std::int16_t(0);
    chances.mAimPoint = target->GetSightPoint(mAimKind);
    return chances.mAimPoint;
}

void CombatController::BeginAim()
{
    mReferencePoint = ComputeAimPoint();
    mState = kAiming;
    mAimDelay = GetAimDelay(BFVector3::Distance(mReferencePoint, mOwner->mSimHuman->GetWeaponPointWorld()));
    mOwner->mInventory->mPreferFullAuto = false;
}

void CombatController::ReAim()
{
    constexpr float kFar = 4;
    const BFVector3 point = ComputeAimPoint();
    if (BFVector3::DistanceSquared(point, mReferencePoint) >= kFar * kFar) {
        mState = kBegin;
        return;
    }
    mAimDelay = GetAimDelay(BFVector3::Distance(mReferencePoint, mOwner->mSimHuman->GetWeaponPointWorld()));
    mReferencePoint = point;
    mStateTime = GetNow();
    mState = kAiming;
}

void CombatController::WaitForAim()
{
    if (IsReadyToFire()) {
        mState = kSingleShots;
        mStateTime = GetNow();
    }
}

bool CombatController::IsReadyToFire() const
{
    constexpr float kPatience = 2;
    const bool isHidden = mOwner->IsCurrentBehaviorType(SniperBehavior::kType) &&
                          !static_cast<const SniperBehavior*>(mOwner->mBehaviors.GetCurrent())->IsAiming();
    if (isHidden || mOwner->IsMotionActive(HumanMotionSlot::kRaise)) {
        return false;
    }
    const float time = GetNow() - mStateTime;
    return time >= kPatience || (time >= mAimDelay && (mAdvance || mOwner->IsFacingLookDirection()));
}

void CombatController::FireAimed()
{
    ApplyAccuracyModifiers();
    mOwner->UseItem();
    if (GetNow() - mStateTime < OzeGameConstants::kShotInterval) {
        return;
    }
    if (PrefersBursts()) {
        BeginBurst();
    } else {
        ReAim();
    }
}

// If the aim is far off the target, only Corvale soldiers and mercenaries limit the length of the burst.
void CombatController::BeginBurst()
{
    constexpr float kMiss = 0.7f, kSameFloor = 2;
    const SimHuman& human = *mOwner->mSimHuman;
    const auto* const target = static_cast<const SimHuman*>(GetTarget());
    mOwner->mInventory->mPreferFullAuto = true;
    mState = kWindUp;
    mShotDue = true;
    mStateTime = GetNow();
    if (!target) {
        return;
    }
    if (mReferenceTime < 0) {
        mReferenceTime = GetNow();
        mReferencePoint = target->GetPosition();
    }
    const BFVector3 weapon = human.GetWeaponPointWorld(), aim = target->GetTargetPoint();
    BFVector3 miss = weapon + human.GetViewDirection() * BFVector3::Distance(weapon, aim) - aim;
    miss.z = std::abs(target->GetPosition().z - human.GetPosition().z) <= kSameFloor ? 0 : miss.z;
    const bool isSteady = mOwner->IsCorvale() || mOwner->Is(ActorSide::Mercenary);
    if (miss.LengthSquared() >= kMiss * kMiss && !isSteady) {
        mReferenceTime = mBurstLength > 0 ? GetNow() : mReferenceTime;
        mBurstLength = 0;
        return;
    }
    ComputeAimPoint();
    mBurstLength = OzeGameConstants::kAimDelay +
                   (mOwner->mInventory->mFullAutoAvailable ? GetRandom(0.5f, 1.25f) : GetRandom(0.1f, 0.75f));
}

void CombatController::FireBurst()
{
    if (mBurstLength > 0 && GetNow() - mStateTime > mBurstLength) {
        mState = kBegin;
    }
    ApplyAccuracyModifiers();
    if (mOwner->IsMotionActive(HumanMotionSlot::kRaise) ||
        (!mOwner->mInventory->mFullAutoAvailable && !mShotDue)) {
        return;
    }
    mShotDue = false;
    mOwner->UseItem();
}

void CombatController::ApplyAccuracyModifiers()
{
    constexpr float kPointBlank = 12.25f, kClose = 24.5f; // squared
    constexpr float kDark = 0.3f;
    constexpr std::int16_t kInSmoke = -50;
    const auto* const target = static_cast<const SimHuman*>(GetTarget());
    const SimHuman& human = *mOwner->mSimHuman;
    const Firearm* const gun = human.mInventory.GetSelectedWeapon();
    if (!target || !gun) {
        return;
    }
    const AITeamAccuracyData& team = human.GetTeamAccuracy();
    const AIAccuracyData& own = gun->GetGun().mAIAccuracy;
    const float distance = BFVector3::DistanceSquared(target->GetPosition(), human.GetPosition());
    auto& chances = mOwner->mSimHuman->mChances.mChances;
    chances[GameSetCounters::kPointBlank] = std::int16_t(distance <= kPointBlank ? team.mPointBlank
                                                         : distance <= kClose    ? team.mPointBlank / 2
                                                                                 : 0);
    chances[GameSetCounters::kTargetMovement] =
        GetMovementChance(*target, team.mTargetShuffle, team.mTargetWalk, team.mTargetRun);
    chances[GameSetCounters::kOwnMovement] =
        GetMovementChance(human, own.mShooterShuffle, own.mShooterWalk, own.mShooterRun);
    const OzeRulesMgr* const rules = OzeRulesMgr::Get();
    chances[GameSetCounters::kDifficulty] =
        rules && rules->mDifficultyLevel == UserProfile::kChallenge ? team.mChallenge : team.mNormal;
    chances[GameSetCounters::kSmoke] = mTargetObscured ? kInSmoke : std::int16_t(0);
    chances[GameSetCounters::kDarkness] = std::int16_t(
        target->GetLightLevel() < kDark && human.mRole.mActor ? human.mRole.mActor->mAIData.mDarkness : 0);
}
