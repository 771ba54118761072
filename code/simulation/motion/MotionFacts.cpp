#include "code/simulation/motion/MotionFacts.h"

#include "code/simulation/human/SimHuman.h"
#include "code/simulation/items/Firearm.h"

bool MotionFacts::IsCrouched() const
{
    return mStance == kCrouched;
}

bool MotionFacts::IsFast() const
{
    return Has(kSpeedFast | kSpeedRun);
}

bool MotionFacts::IsMoving() const
{
    return Has(kMoveKeys);
}

MotionFacts ReadMotionFacts(const SimHuman& human)
{
    const HumanControls& controls = human.mState.mControls;
    MotionFacts facts;
    facts.mKind = MotionFacts::Kind(std::min<std::uint32_t>(human.mRole.mActorState, 4));
    facts.mIsPlayer = !human.mState.mLife.mIsLedByAI;
    facts.mIsDead = human.IsDead();
    facts.mIsHitFromBehind = human.mState.mLife.mFacing.Dot(human.mState.mLife.mHitNormal) < 0;
    facts.mStance = controls.mStance;
    facts.mAlertness = controls.mAlertness;
    facts.mKeys = controls.mKeys;
    facts.mSpeedFactor = controls.mSpeedFactor;
    facts.mTurnsLeft = human.mStride.mTurnsLeft;
    facts.mTurnsRight = human.mStride.mTurnsRight;
    facts.mIsAiming = facts.mIsPlayer;
    facts.mIsLed = human.mRole.mActorState == HumanRole::kLedHostage;
    if (const Firearm* const weapon = human.mInventory.GetSelectedWeapon()) {
        facts.mWeapon = weapon->GetGun().mWeaponClass;
        facts.mGrip = weapon->GetGun().mGripType;
    }
    return facts;
}
