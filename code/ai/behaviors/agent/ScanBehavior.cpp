#include "code/ai/behaviors/agent/ScanBehavior.h"

#include "code/ai/OzeAIMgr.h"
#include "code/ai/agent/CombatController.h"
#include "code/ai/agent/HumanAI.h"
#include "code/ai/agent/HumanAIAwareness.h"
#include "code/ai/agent/HumanAIInventory.h"
#include "code/ai/behaviors/BehaviorStream.h"
#include "code/ai/behaviors/agent/ThrowGrenadeBehavior.h"
#include "code/data/UserProfile.h"
#include "code/main/OzeRulesMgr.h"
#include "code/simulation/human/SimHuman.h"
#include "code/simulation/motion/HumanMotionSlot.h"
#include "common/code/core/BFRandom.h"
#include "common/code/core/BFTurnLeft.h"
#include "common/code/framework/BFClockMgr.h"
#include "common/code/simcore/BFSimScene.h"

namespace {

constexpr float kInside = kBFPi / 3, kOutside = kBFPi / 2; // turn rates

} // namespace

BFRef<ScanBehavior> ScanBehavior::Over(const BFVector3& direction, float cosHalfAngle)
{
    auto behavior = MakeBehavior<ScanBehavior>();
    behavior->SetSector(direction, cosHalfAngle);
    return behavior;
}

void ScanBehavior::SetSector(const BFVector3& direction, float cosHalfAngle)
{
    const float half = SafeAcos(cosHalfAngle);
    mCentre = direction;
    mCosHalfAngle = cosHalfAngle;
    mEdgeA = TurnLeft(direction, half);
    mEdgeB = TurnLeft(direction, -half);
}

void ScanBehavior::Exchange(BehaviorStream& stream)
{
    stream(mStarted, mTowardSecond, mTimer, mCentre, mCosHalfAngle, mOwnerId, mSavedTurnRate,
           mDoneWhenUnready, mMayThrow, mDoneWhenBlocked, mFireWithoutThreat);
    SetSector(mCentre, mCosHalfAngle);
}

void ScanBehavior::OnRemoved()
{
    if (HumanAI* const owner = OzeAIMgr::Get() ? OzeAIMgr::Get()->FindAgent(mOwnerId) : nullptr) {
        owner->mLook.mMaxTurnRate = mSavedTurnRate;
    }
}

BehaviorOutcome ScanBehavior::ProcessAgent(HumanAI& agent)
{
    constexpr float kPause = 1.5f;
    if (mOwnerId < 0) {
        mOwnerId = agent.mSimHumanId;
        mSavedTurnRate = agent.mLook.mMaxTurnRate;
        agent.mLook.mMaxTurnRate = kOutside;
    }
    agent.mLook.mGlancing = false;
    Sweep(agent);
    HumanAIInventory& inventory = *agent.mInventory;
    inventory.mWeaponPreference = HumanAIInventory::kAnyWeapon;
    if (!inventory.mReady) {
        agent.SetStance(kCrouched);
        mTimer = kPause;
        return mDoneWhenUnready;
    }
    mTimer -= BFClockMgr::Get()->GetFrameTime();
    if (mTimer > 0) {
        return false;
    }
    agent.SetStance(kStanding);
    if (mMayThrow) {
        ConsiderThrow(agent);
    }
    if (agent.IsMotionActive(HumanMotionSlot::kTurn)) {
        return false;
    }
    if (!mSubList.IsEmpty()) {
        mSubList.ProcessAgent(agent);
        return false;
    }
    return Fire(agent) && mDoneWhenBlocked;
}

void ScanBehavior::Sweep(HumanAI& agent)
{
    if (!mStarted) {
        agent.RaiseWeapon();
        agent.SetLookDirection(mEdgeA, AgentLook::kAim);
        agent.mLook.mMoveDirection = BFVector3{mCentre.x, mCentre.y, 0}.GetNormalized();
        mStarted = mTowardSecond = true;
    } else if (agent.IsFacingLookDirection()) {
        agent.SetLookDirection(mTowardSecond ? mEdgeB : mEdgeA, AgentLook::kAim);
        mTowardSecond = !mTowardSecond;
    }
}

// Considers a grenade only once, after standing up.
void ScanBehavior::ConsiderThrow(HumanAI& agent)
{
    constexpr float kDistance = 10, kSeldom = 0.25f, kOften = 0.5f;
    mMayThrow = false;
    const OzeRulesMgr* const rules = OzeRulesMgr::Get();
    const float chance = rules && rules->mDifficultyLevel == UserProfile::kChallenge ? kSeldom : kOften;
    const BFVector3 target = agent.GetEyePosition() + agent.mForward * kDistance;
    if (agent.CountGrenades() > 0 && BFRandom::GetShared().GetFloat() < chance &&
        ThrowGrenadeBehavior::CanThrowAt(target, BFSimScene::Get()->FindRoomBelow(target), agent, 0)) {
        mSubList.PushFront(ThrowGrenadeBehavior::At(target, 0));
    }
}

bool ScanBehavior::Fire(HumanAI& agent)
{
    constexpr float kRange = 50, kFriendRadius = 0.75f;
    const BFVector3& view = agent.mSimHuman->GetViewDirection();
    const bool isInside = view.Dot(mCentre) > mCosHalfAngle;
    agent.mLook.mMaxTurnRate = isInside ? kInside : kOutside;
    agent.mInventory->mPreferFullAuto = true;
    if (!isInside) {
        return false;
    }
    const BFVector3 end = agent.mSimHuman->GetWeaponPointWorld() + view * kRange;
    if (agent.FindFriendInLineOfFire(end, kFriendRadius, true)) { // sweeping fire spares hostages, too
        return true;
    }
    if (mFireWithoutThreat || agent.mAwareness->GetPrimaryThreat()) {
        agent.FireAt(end);
    }
    return false;
}
