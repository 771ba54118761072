#include "code/simulation/human/SimHuman.h"

#include "code/main/OzeRulesMgr.h"
#include "code/main/OzeStateMgr.h"
#include "code/simulation/human/HumanConstants.h"
#include "code/simulation/motion/HumanMotionControlMixer.h"

#include <algorithm>

SimHuman::SimHuman(const BFString& name) : OzeSimController(name)
{
    static int sHumanCount = 0;
    mPhase = ++sHumanCount % kHeavyTestPeriod;
}

SimHuman::~SimHuman()
{
    ReleasePhysicsObjects();
}

void SimHuman::Reset()
{
    OzeSimController::Reset();
    mState.Reset();
    mReplica = {};
    if (mMixer) {
        mMixer->Reset();
    }
    mStride = {};
    mClimb = {};
    mSeat = {};
    mView = {};
    mPoints = {};
    mHands = {};
    mInventory.Clear();
    mAccuracy = {};
    mChances = {};
    mUse = {};
    mCover = {};
    mHarm = {};
    mVision = {};
    mSenses = {};
    mVoice = {};
}

float SimHuman::GetHeight() const
{
    return (GetStance() == kStanding ? kStandingHeight : kCrouchedHeight) * kHumanScale;
}

FireTeam* SimHuman::GetFireTeam() const
{
    OzeRulesMgr* const rules = OzeRulesMgr::Get();
    return rules ? rules->GetFireTeam(std::uint32_t(mTeam), mRole.mPlatoon, mRole.mFireTeam) : nullptr;
}

BFString SimHuman::GetDisplayName() const
{
    const OzeStateMgr* const state = OzeStateMgr::Get();
    const std::uint8_t slot = GetControllerSlot();
    return state && state->IsMultiplayer() && slot < kPlayerSlotCount ? state->GetPlayer(slot).mDetails.mName
                                                                      : mName;
}

bool SimHuman::IsPlayerOfThisMachine() const
{
    return IsLocalPlayerControlled() && GetMachineOfSlot(GetControllerSlot()) == GetLocalMachine();
}

SimHuman::Health SimHuman::GetHealthState() const
{
    return IsDead() ? kDead : HasWoundedLocation() ? kCritical : IsWounded() ? kHurt : kUnhurt;
}

bool SimHuman::HasWoundedLocation() const
{
    return std::ranges::count(mState.mControls.mDamage.mCurrent, 1) > 0;
}

bool SimHuman::IsHeadDestroyed() const
{
    return mState.mControls.mDamage.mCurrent[std::size_t(DamageLocation::Head)] <= 0;
}
