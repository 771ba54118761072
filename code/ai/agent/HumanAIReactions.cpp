// Immediate reactions of an agent to people in sight.
#include "code/ai/FireTeamAI.h"
#include "code/ai/OzeAIMgr.h"
#include "code/ai/agent/CombatController.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/agent/HumanAIAwareness.h"
#include "code/ai/agent/HumanAIInventory.h"
#include "code/ai/behaviors/agent/AdvanceBehavior.h"
#include "code/ai/behaviors/agent/BreachChargeBehavior.h"
#include "code/ai/behaviors/agent/CaptiveBehavior.h"
#include "code/ai/behaviors/agent/ChaseTargetBehavior.h"
#include "code/ai/behaviors/agent/ClimbLadderBehavior.h"
#include "code/ai/behaviors/agent/DoorGrenadeBehavior.h"
#include "code/ai/behaviors/agent/FleeBehavior.h"
#include "code/ai/behaviors/agent/FollowBehavior.h"
#include "code/ai/behaviors/agent/GuardPositionBehavior.h"
#include "code/ai/behaviors/agent/HandsUpBehavior.h"
#include "code/ai/behaviors/agent/LocationBehavior.h"
#include "code/ai/behaviors/agent/OpenDoorBehavior.h"
#include "code/ai/behaviors/agent/SuppressFireBehavior.h"
#include "code/ai/behaviors/agent/SurrenderBehavior.h"
#include "code/ai/behaviors/agent/TakeCoverBehavior.h"
#include "code/ai/behaviors/agent/ThrowGrenadeBehavior.h"
#include "code/ai/behaviors/agent/UseObjectBehavior.h"
#include "code/ai/behaviors/team/ClearRoomBehavior.h"
#include "code/ai/behaviors/team/EngageThreatsBehavior.h"
#include "code/ai/behaviors/team/TeamWatchDirectionBehavior.h"
#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/simulation/OzeSimulationMgr.h"
#include "code/simulation/human/Alertness.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/items/ProjectileItem.h"
#include "code/simulation/motion/HumanMotionSlot.h"
#include "code/simulation/senses/Awareness.h"
#include "common/code/core/BFRandom.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/framework/BFGameObjectMgr.h"
#include "common/code/framework/BFGameStateMgr.h"
#include "common/code/simcore/BFSimScene.h"

#include <algorithm>
#include <array>

namespace {

constexpr float kWatchSpread = kBFPi / 12;

bool Draw(float chance)
{
    return BFRandom::GetShared().GetFloat() < chance;
}

// In Rivalry, a hostage who is close to the rescuer's goal walks there without being led.
BFRef<LocationBehavior> FindWayToRescue(const HumanAI& hostage, const HumanAI& escort)
{
    constexpr float kNear = 8;
    const OzeStateMgr& state = *OzeStateMgr::Get();
    const std::uint8_t slot = escort.mSimHuman->GetControllerSlot();
    if (state.IsGameMode1() || state.GetGameInfo().mGameType != OzeGameInfo::kRivalry || !hostage.mRoom ||
        slot >= kPlayerSlotCount) {
        return {};
    }
    const int team = state.GetGameInfo().GetTeamOfSlot(slot);
    if (team != OzeGameInfo::kCorvale && team != OzeGameInfo::kMercenaries) {
        return {};
    }
    BFVector3 goal = OzeRulesMgr::Get()->GetGoalZone(std::uint8_t(team)).mCentre;
    SimQueries::SnapToFloor(goal);
    std::int32_t node = kNoNavNode;
    if (BFVector3::DistanceSquared(goal, hostage.mPosition) >= kNear * kNear ||
        NavMesh::IsStraightPathBlocked(hostage.mFeetPosition, goal, node, hostage.mRoom->GetID())) {
        return {};
    }
    return LocationBehavior::To(goal);
}

} // namespace

void HumanAI::ResetChances()
{
    if (mSimHuman->mRole.mActor) {
        mSimHuman->mChances.Begin(mSimHuman->mRole.mActor->mAIData, mSimHuman->GetTeamAccuracy());
    }
}

void HumanAI::Engage(std::int32_t target)
{
    const SimHuman* const enemy = BFGameObjectMgr::Find<SimHuman>(target);
    if (enemy && !enemy->IsDead()) {
        RequestLookAt(enemy->GetViewPoint(), AgentLook::kTarget, true);
        mCombat->Reset();
        mCombat->mEngaged = true;
        mCombat->SetTarget(target);
    }
}

SimHuman* HumanAI::FindFriendInLineOfFire(const BFVector3& target, float radius, bool sparesHostages) const
{
    return SimQueries::FindFriendlyInLineOfFire(*mSimHuman, mSimHuman->GetViewPoint(), target,
                                                mSimHuman->mTeam, radius, sparesHostages);
}

// Whether a glance or a new reaction may interrupt the current task.
bool HumanAI::IsInterruptible(bool isUrgent) const
{
    static constexpr std::array kAbsorbing = {
        SuppressFireBehavior::kType, TakeCoverBehavior::kType,    BreachChargeBehavior::kType,
        DoorGrenadeBehavior::kType,  ThrowGrenadeBehavior::kType, HandsUpBehavior::kType,
        CaptiveBehavior::kType,      SurrenderBehavior::kType,    OpenDoorBehavior::kType,
        ClimbLadderBehavior::kType,  ChaseTargetBehavior::kType,  FleeBehavior::kType,
        UseObjectBehavior::kType};
    if (mCombat->IsEngaged() &&
        (!isUrgent || mAwareness->IsSourceSeen(dynamic_cast<SimHuman*>(mCombat->GetTarget())))) {
        return false;
    }
    if (mFireTeam && mFireTeam->mBehaviors.IsCurrentType(ClearRoomBehavior::kType)) {
        return false;
    }
    const bool carriesOn = !isUrgent && mFireTeam && mFireTeam->mEngagementMode == FireTeamAI::kCarryOn;
    for (const Behavior* task = mBehaviors.GetCurrent(); task; task = task->mSubList.GetCurrent()) {
        const int type = task->GetType();
        const bool isWatchful = type == GuardPositionBehavior::kType &&
                                static_cast<const GuardPositionBehavior*>(task)->mNoNoiseCheck;
        if (std::ranges::find(kAbsorbing, type) != kAbsorbing.end() || isWatchful ||
            (carriesOn && (type == LocationBehavior::kType || type == FollowBehavior::kType))) {
            return false;
        }
    }
    return true;
}

// Whether the agent has seen an enemy, but not identified them, and looks in that direction.
bool HumanAI::IsReadyToSwapMotionClass()
{
    using enum HumanMotionSlot;
    constexpr float kPause = 1, kAhead = kBFPi / 12;
    const float now = BFClockMgr::Get()->GetTime();
    const bool isCrouched = mSimHuman->GetStance() == kCrouched;
    if ((isCrouched && mSimHuman->mState.mControls.mAlertness >= Alertness::kUnderFire) ||
        (now < mBody.mNextReadyCheckTime && !mBody.mStanceChanged)) {
        return false;
    }
    mBody.mStanceChanged = false;
    mBody.mNextReadyCheckTime = now + kPause;
    const SimHuman* const threat = mAwareness->GetPrimaryThreat();
    if (!threat || IsBusyWithWeapon() || IsMotionActive(kTurn) || IsThrowing() ||
        mAwareness->HasIdentifiedHumanContact() || !mAwareness->HasSeenHumanContact()) {
        return false;
    }
    if (IsSettledAtCoverPoint()) {
        const bool isLow = !GetCoverPoint().mPoint->mIsHigh;
        if (isLow ? isCrouched && mSimHuman->mRole.mMotionClass == 0 : !IsLeaning()) {
            return false;
        }
    }
    return AngleBetweenDirections(threat->GetTargetPoint() - mSimHuman->GetViewPoint(),
                                  mSimHuman->GetViewDirection()) < kAhead;
}

// Compensates for the drop of thrown grenades.
BFVector3 HumanAI::AimDirectionWithDrop(const BFVector3& target) const
{
    constexpr float kFar = 500, kDrop = 9000; // squared distances
    BFVector3 way = target - GetLookFromPosition(0);
    way.z = target.z - mPosition.z;
    const float distance = way.LengthSquared();
    way.Normalize();
    if (distance > kFar) {
        way.z += distance / kDrop;
        way.Normalize();
    }
    return way;
}

bool HumanAI::IsInRoomToBeCleared() const
{
    const auto* const clearing = mFireTeam->mBehaviors.GetCurrent();
    return clearing && clearing->GetType() == ClearRoomBehavior::kType &&
           static_cast<const ClearRoomBehavior*>(clearing)->GetPhase() <= ClearRoomBehavior::kOpening;
}

void HumanAI::ReactToTarget(SimHuman* target)
{
    if (OzeSimulationMgr::IsInScene() || !mFireTeam || mFireTeam->mHoldFire || !mAwarenessEnabled ||
        ConsiderGrenade()) {
        return;
    }
    target = target ? target : mAwareness->GetPrimaryThreat();
    if (!target) {
        RestoreMotionClass();
        return;
    }
    if (IsReadyToSwapMotionClass()) {
        SwapMotionClass();
    }
    if (IsPerceptionDue()) {
        mLastPerceptionTime = BFClockMgr::Get()->GetTime();
    }
    if (mFireTeam->mBehaviors.IsCurrentType(TeamWatchDirectionBehavior::kType) || IsInRoomToBeCleared() ||
        mCombat->IsEngaged() || IsThrowing() || RunsFromGrenade()) {
        return;
    }
    const bool isFree = mFireTeam->mUpdateCount > FireTeamAI::kFirstUpdates &&
                        mFireTeam->mEngagementMode != FireTeamAI::kCarryOn &&
                        !KeepsPost(); // snipers fire from their post
    if (isFree && Is(ActorSide::Mob)) {
        ReactAsMob(*target);
        return;
    }
    if (isFree && Is(ActorSide::Terrorist)) {
        ReactAsTerrorist(*target);
        return;
    }
    if (isFree && Is(ActorSide::Mercenary) &&
        !mFireTeam->mBehaviors.IsCurrentType(EngageThreatsBehavior::kType) &&
        !mFireTeam->mBehaviors.IsCurrentType(ClearRoomBehavior::kType)) {
        mFireTeam->mBehaviors.PushFront(MakeBehavior<EngageThreatsBehavior>());
    }
    if (HasWeapon() && mFireTeam->mAILed) {
        mFireTeam->RaiseAlert();
    }
    if (IsCurrentBehaviorType(AdvanceBehavior::kType) && !IsInAITeam()) {
        mBehaviors.RemoveFront();
    }
    if (mFireTeam->mSecondaryMode != FireTeamAI::kHoldFire || mInventory->IsSuppressedWeaponSelected() ||
        mCombat->IsTargetedBy(*target)) {
        mCombat->Start(target->GetObjectID());
    }
}

// In fear, stays in cover if it is safe. Otherwise shoots, and may hide or run.
void HumanAI::ReactAsMob(SimHuman& target)
{
    constexpr float kHides = 0.25f;
    if (IsCurrentBehaviorType(FleeBehavior::kType)) {
        return;
    }
    const BFVector3 eyes = target.GetEyePoint();
    const CoverPlace cover = GetCoverPoint();
    const bool isSafe = cover && cover.mPoint->IsPointInArc(eyes);
    Engage(target.GetObjectID());
    const bool isAfraid = mMood.mSuppressionStage == AgentMood::kTerrified ||
                          mSimHuman->mState.mControls.mAlertness == Alertness::kGivenUp;
    if (isAfraid && isSafe && IsSettledAtCoverPoint()) {
        if (!IsCurrentBehaviorType(GuardPositionBehavior::kType)) {
            ResetBehaviors();
            mBehaviors.PushFront(GuardPositionBehavior::Watching(eyes, kWatchSpread));
        }
        return;
    }
    const CoverPlace near = CoverPlace::FindNearest(mRoom, mFeetPosition);
    if (near && Draw(kHides)) {
        mBehaviors.PushFront(GuardPositionBehavior::Watching(eyes, kWatchSpread));
        mBehaviors.PushFront(TakeCoverBehavior::At(*this, near, Behavior::kOutOfAction));
    } else if (cover && !isSafe) {
        mBehaviors.PushFront(MakeBehavior<FleeBehavior>(eyes, target.GetObjectID()));
    }
}

// Shoots, from the nearest cover that protects against the enemy.
void HumanAI::ReactAsTerrorist(SimHuman& target)
{
    Engage(target.GetObjectID());
    const CoverPlace held = GetCoverPoint();
    const bool isWellPlaced = held && IsSettledAtCoverPoint() && held.mPoint->IsPointInArc(mStimulusPosition);
    if (!CanAct() && !isWellPlaced) {
        return;
    }
    const BFVector3 eyes = target.GetEyePoint();
    if (IsCurrentBehaviorType(GuardPositionBehavior::kType)) {
        mBehaviors.RemoveFront(); // else they pile up in a long fight
    }
    mBehaviors.PushFront(GuardPositionBehavior::Watching(eyes, kWatchSpread));
    if (isWellPlaced) {
        return;
    }
    CoverPlace place = CoverPlace::Choose(mRoom, [&](const BFSimCoverPoint& point) {
        return point.IsPointInArc(eyes) ? BFVector3::DistanceSquared(point.mPosition, mPosition)
                                        : CoverPlace::kUnfit;
    });
    place = place ? place : CoverPlace::FindNearest(mRoom, mFeetPosition);
    if (place) {
        mBehaviors.PushFront(TakeCoverBehavior::At(*this, place, Behavior::kOutOfAction));
    }
}

// The best target is between two enemies within reach of one blast.
bool HumanAI::ConsiderGrenade()
{
    mMood.mGrenadeTimer -= BFClockMgr::Get()->GetFrameTime();
    if (mMood.mGrenadeTimer > 0) {
        return false;
    }
    mMood.mGrenadeTimer = AgentMood::kGrenadeInterval;
    if (IsCorvale() || !mGrenadesAllowed || CountGrenades() == 0 || IsThrowing() ||
        mFireTeam->mBehaviors.ContainsType(ClearRoomBehavior::kType)) {
        return false;
    }
    float radius = 0;
    for (std::size_t slot = Inventory::kFirstItem; slot < Inventory::kSlotCount && radius == 0; ++slot) {
        if (const auto* item = dynamic_cast<const ProjectileItem*>(mSimHuman->mInventory.Get(slot))) {
            const ExplosionData& blast = item->GetProjectile().mExplosion;
            radius = std::max(blast.mMaxRange, 2 * blast.mKillRange);
        }
    }
    std::vector<BFVector3> contacts, targets;
    for (std::size_t i = 0; i < mAwareness->GetContactCount(); ++i) {
        if (const Awareness* const contact = mAwareness->GetContact(i)) {
            contacts.push_back(contact->mPosition);
        }
    }
    for (std::size_t i = 0; i < contacts.size(); ++i) {
        for (std::size_t j = i + 1; j < contacts.size(); ++j) {
            if (BFVector3::DistanceSquared(contacts[i], contacts[j]) < radius * radius) {
                targets.push_back((contacts[i] + contacts[j]) * 0.5f);
            }
        }
    }
    targets.insert(targets.end(), contacts.begin(), contacts.end());
    for (const BFVector3& target : targets) {
        int lean = 0;
        if (mFireTeam->IsRoomUnoccupied(target, BFSimScene::Get()->FindRoomBelow(target, false, 0.1f),
                                        *this) &&
            CanSeePointWithLean(target, lean)) {
            mBehaviors.PushFront(ThrowGrenadeBehavior::At(target, lean));
            return true;
        }
    }
    return false;
}

// The last member of a team surrenders when outnumbered and terrified, but flees first.
void HumanAI::ConsiderSurrender()
{
    if (!CanAct() || mMood.mSuppressionStage != AgentMood::kTerrified || !mFireTeam) {
        return;
    }
    const OzeRulesMgr* const rules = OzeRulesMgr::Get();
    const std::size_t active = mFireTeam->CountActiveMembers(), contacts = mAwareness->GetContactCount();
    const bool isAlone = active <= 1 && mFireTeam->GetMembers().size() > active;
    if (!isAlone || !mSimHuman->GetStatusFlag() || contacts < 2 * active ||
        (rules && int(contacts) < 2 * rules->CountCompanyMembers(std::uint32_t(mSimHuman->mTeam)))) {
        return;
    }
    if (std::exchange(mMood.mSurrenderState, AgentMood::kGivenUp) == AgentMood::kGivenUp) {
        return;
    }
    if (!IsCaptive()) {
        const SimHuman* const threat = mAwareness->GetPrimaryThreat();
        ResetBehaviors();
        if (threat) {
            mBehaviors.PushFront(MakeBehavior<FleeBehavior>(threat->GetEyePoint(), threat->GetObjectID()));
        } else if (const CoverPlace near = CoverPlace::FindNearest(mRoom, mFeetPosition)) {
            mBehaviors.PushFront(TakeCoverBehavior::At(*this, near, Behavior::kCover));
        }
    }
    GiveUp();
    mMood.mCaptive = true;
}

void HumanAI::GiveUp()
{
    mCombat->Reset();
    mSimHuman->mVoice.mEvents = {};                       // must not urge the others on a moment later
    mBody.mAlertnessLocked = mBody.mWeaponLocked = false; // earlier steps of the plan may have locked them
    SetAlertness(Alertness::kGivenUp);
}

// Moves a freed hostage, who has to wait again if the rescuer is lost.
void HumanAI::FollowEscort()
{
    constexpr std::size_t kFirstSlot = 3;
    const HumanAI* const escort = mEscortLeader.Get();
    if (!escort || !escort->IsAlive()) {
        mEscortLeader = {};
        OzeAIMgr::Get()->BroadcastHumanAIToCompanies(*this);
        mSimHuman->SetHostageState(HumanRole::kHeldHostage);
        ResetBehaviors();
        mBehaviors.PushFront(MakeBehavior<CaptiveBehavior>());
        return;
    }
    if (IsCurrentBehaviorType(LocationBehavior::kType)) {
        return; // already on the way
    }
    if (const BFRef<LocationBehavior> way = FindWayToRescue(*this, *escort)) {
        mBehaviors.PushFront(way);
    } else if (mBehaviors.IsEmpty() && mFireTeam->mEngagementMode != FireTeamAI::kHold) {
        mBehaviors.PushFront(MakeBehavior<FollowBehavior>(escort));
        mFormationSlot = escort->mFireTeam->CountAttachedObjects() + kFirstSlot;
        mLook.mGlancing = false;
    }
}
