#include "code/simulation/motion/MotionFacts.h"

#include "code/simulation/human/HumanClimb.h"
#include "code/simulation/human/SimHumanMessages.h"
#include "code/simulation/items/Firearm.h"
#include "code/simulation/items/HandHeldItem.h"
#include "code/simulation/objects/SimDoor.h"
#include "code/simulation/objects/SimExplosive.h"
#include "code/simulation/objects/SimManipulatableObject.h"
#include "common/code/framework/BFGameObjectMgr.h"

#include <algorithm>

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

bool MotionFacts::IsLeaning() const
{
    return Has(kPeekKeys);
}

bool MotionFacts::IsLeaningRight() const
{
    return Has(kKeyPeekRight);
}

bool MotionFacts::HasPistol() const
{
    return mWeapon == WeaponClass::Pistol || mWeapon == WeaponClass::MachinePistol;
}

namespace {

void ReadHarm(const SimHuman& human, MotionFacts& facts)
{
    using Side = MotionFacts::HitSide;
    const HumanLife& life = human.mState.mLife;
    facts.mIsDead = human.IsDead();
    facts.mIsStunned = human.mState.mControls.mIsStunned;
    facts.mHarmKind = life.mKillKind;
    facts.mHitBone = HumanBone(life.mHitBone);
    const BFVector3& facing = life.mFacing;
    const float ahead = facing.Dot(life.mHitNormal);
    const float left = BFVector3(-facing.y, facing.x, 0).Dot(life.mHitNormal);
    facts.mIsHitFromBehind = ahead < 0;
    facts.mRunsFromHit = life.mVelocity.Dot(life.mHitNormal) < 0;
    facts.mHitSide = std::abs(ahead) >= std::abs(left) ? (ahead >= 0 ? Side::Front : Side::Back)
                     : left >= 0                       ? Side::Left
                                                       : Side::Right;
}

void ReadHands(const SimHuman& human, MotionFacts& facts)
{
    if (const Firearm* const weapon = human.mInventory.GetSelectedWeapon()) {
        const GunFile& gun = weapon->GetGun();
        facts.mWeapon = gun.mWeaponClass;
        facts.mReload = gun.mReloadClass;
        facts.mGrip = gun.mGripType;
        facts.mIsAutomatic = weapon->GetFireMode() == RateOfFireSelector::kFullAuto;
        facts.mIsBurst = weapon->GetFireMode() == RateOfFireSelector::kBurst;
        facts.mRounds = weapon->GetMagazine();
        facts.mClipSize = weapon->GetConfiguration().mReload.mClipSize;
        facts.mHasLargeMagazine = weapon->GetConfigurationIndex() == std::size_t(AttachmentSlot::HiCapMag);
    }
    facts.mThrows = human.mHands.mThrow != HumanHands::kNoThrow;
    facts.mThrowsFar = human.mHands.mThrow == HumanHands::kStrongThrow;
    if (const Item* const item = human.mInventory.GetCurrentItem()) {
        facts.mIsItemInUse = item->IsInUse();
        if (const auto* const device = dynamic_cast<const HandHeldItem*>(item)) {
            facts.mItem = device->GetItemClass();
            facts.mHasPlacedCharge = device->FindPlacedCharge(human) != -1;
        }
    }
}

MotionFacts::Target GetTargetKind(std::int32_t id)
{
    using Target = MotionFacts::Target;
    const OzeSimController* const object = id == -1 ? nullptr : BFGameObjectMgr::Find<OzeSimController>(id);
    if (const auto* const thing = dynamic_cast<const SimManipulatableObject*>(object)) {
        switch (thing->GetObjectKind()) {
        case SimManipulatableObject::kObjectiveBomb:
            return Target::Charge;
        case SimManipulatableObject::kCamera:
            return Target::Computer;
        case SimManipulatableObject::kPickedUp:
            return Target::Thing;
        case SimManipulatableObject::kWhole:
            return Target::Person;
        default:
            return Target::Switch;
        }
    }
    if (dynamic_cast<const SimHuman*>(object)) {
        return Target::Person;
    }
    const auto* const door = dynamic_cast<const SimDoor*>(object);
    const bool isBlocked = door && door->HasFlag(SimDoor::kBlocked);
    return isBlocked || dynamic_cast<const SimExplosive*>(object) ? Target::Charge : Target::Door;
}

} // namespace

MotionFacts ReadMotionFacts(const SimHuman& human)
{
    constexpr float kSlowestTurn = 0.3f; // radians per second; slower ones take no steps
    const HumanControls& controls = human.mState.mControls;
    MotionFacts facts;
    facts.mKind = MotionFacts::Kind(std::min<std::uint32_t>(human.mRole.mMotionClass, 4));
    facts.mIsPlayer = !human.mState.mLife.mIsLedByAI;
    facts.mStance = controls.mStance;
    facts.mAlertness = controls.mAlertness;
    facts.mKeys = controls.mKeys;
    facts.mSpeedFactor = controls.mSpeedFactor;
    facts.mAimPitch = controls.mAimPitch;
    facts.mTurnsLeft = human.mStride.mTurnRate > kSlowestTurn;
    facts.mTurnsRight = human.mStride.mTurnRate < -kSlowestTurn;
    facts.mGesture = controls.mGesture;
    facts.mClimbStep = controls.mMotionRequest;
    facts.mIsOnRope = controls.IsClimbing() && controls.mIsOnRope;
    facts.mTarget = GetTargetKind(controls.mActionTarget);
    facts.mIsAiming = facts.mIsPlayer && !human.HasFlag(OzeSimController::kScripted); // not in a scene
    facts.mIsLed = human.mRole.mActorState == HumanRole::kLedHostage;
    ReadHarm(human, facts);
    ReadHands(human, facts);
    return facts;
}
