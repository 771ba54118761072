#pragma once

#include "code/data/GunFile.h"
#include "code/data/HandHeldItemFile.h"
#include "code/simulation/human/HumanBone.h"
#include "common/code/core/BFVector3.h"

#include <optional>

class SimHuman;

// All that decides how a person moves. Nothing else of him counts.
struct MotionFacts {
    enum class Kind { Soldier, Terrorist, Mercenary, Mob, Civilian };
    enum class HitSide { Front, Back, Left, Right };
    enum class Change { Turn, Stance, Alertness };                       // that he makes on the spot
    enum class Target { Door, Switch, Charge, Computer, Thing, Person }; // or anything else

    bool Has(int keys) const { return (mKeys & keys) != 0; }
    bool IsCrouched() const;
    bool IsFast() const;
    bool IsMoving() const;
    bool IsLeaning() const;
    bool IsLeaningRight() const;
    bool HasPistol() const;

    Kind mKind = Kind::Soldier;
    bool mIsPlayer = false; // else the AI leads him
    std::uint32_t mStance = 0;
    std::uint32_t mAlertness = 0; // see Alertness.h
    std::uint32_t mLastAlertness = 0;
    Change mChange = Change::Turn;
    std::uint16_t mKeys = 0;
    float mSpeedFactor = 1;
    float mAimPitch = 0;
    bool mTurnsLeft = false, mTurnsRight = false;
    bool mIsLed = false;      // a hostage who follows somebody
    bool mIsNearWall = false; // there is no room for a raised weapon
    std::uint32_t mGesture = 0;
    std::uint32_t mClimbStep = 0; // HumanClimbStep
    bool mIsOnRope = false;
    Target mTarget = Target::Door; // what he uses

    // Harm, as the last hit was
    bool mIsDead = false, mIsStunned = false;
    std::uint32_t mHarmKind = 0; // DamageKind
    HumanBone mHitBone = HumanBone::Stomach;
    HitSide mHitSide = HitSide::Front;
    bool mIsHitFromBehind = false; // or from a side, but not from ahead
    bool mRunsFromHit = false;

    // In his hands
    WeaponClass mWeapon = WeaponClass::None;
    ReloadClass mReload = ReloadClass::Unknown;
    GripType mGrip = GripType::UnderBarrel;
    bool mIsAiming = false;       // holds the weapon before his eyes
    bool mIsWeaponRaised = false; // or is about to
    bool mIsAutomatic = false, mIsBurst = false;
    std::uint16_t mRounds = 0, mClipSize = 0;
    bool mHasLargeMagazine = false;
    bool mThrows = false, mThrowsFar = false;
    bool mHasPlacedCharge = false;  // that he can set off
    std::optional<ItemClass> mItem; // a device or charge, at hand
    bool mIsItemInUse = false;
};

MotionFacts ReadMotionFacts(const SimHuman& human);
