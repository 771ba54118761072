#pragma once

#include "code/data/GunFile.h"
#include "code/data/HandHeldItemFile.h"
#include "code/simulation/human/HumanBone.h"
#include "common/code/core/BFVector3.h"

#include <optional>

class SimHuman;

// Everything about a person that decides which motions they play.
struct MotionFacts {
    enum class Kind { Soldier, Terrorist, Mercenary, Mob, Civilian };
    enum class HitSide { Front, Back, Left, Right };
    enum class Change { Turn, Stance, Alertness };                       // made while standing still
    enum class Target { Door, Switch, Charge, Computer, Thing, Person }; // Door also stands for anything else

    bool Has(int keys) const { return (mKeys & keys) != 0; }
    bool IsCrouched() const;
    bool IsFast() const;
    bool IsMoving() const;
    bool IsLeaning() const;
    bool IsLeaningRight() const;
    bool HasPistol() const;

    Kind mKind = Kind::Soldier;
    bool mIsPlayer = false; // otherwise controlled by the AI
    std::uint32_t mStance = 0;
    std::uint32_t mAlertness = 0; // see Alertness.h
    std::uint32_t mLastAlertness = 0;
    Change mChange = Change::Turn;
    std::uint16_t mKeys = 0;
    float mSpeedFactor = 1;
    float mAimPitch = 0;
    bool mTurnsLeft = false, mTurnsRight = false;
    bool mIsLed = false;      // a hostage following someone
    bool mIsNearWall = false; // no room for a raised weapon
    std::uint32_t mGesture = 0;
    std::uint32_t mClimbStep = 0; // HumanClimbStep
    bool mIsOnRope = false;
    Target mTarget = Target::Door; // the object in use

    // Injuries and the last hit
    bool mIsDead = false, mIsStunned = false;
    std::uint32_t mHarmKind = 0; // DamageKind
    HumanBone mHitBone = HumanBone::Stomach;
    HitSide mHitSide = HitSide::Front;
    bool mIsHitFromBehind = false; // the hit came from anywhere in the rear half
    bool mRunsFromHit = false;

    // Weapon and item in hand
    WeaponClass mWeapon = WeaponClass::None;
    ReloadClass mReload = ReloadClass::Unknown;
    GripType mGrip = GripType::UnderBarrel;
    bool mIsAiming = false;       // weapon raised to the eyes
    bool mIsWeaponRaised = false; // is raised, or will be once the hands are free
    bool mIsAutomatic = false, mIsBurst = false;
    std::uint16_t mRounds = 0, mClipSize = 0;
    bool mHasLargeMagazine = false;
    bool mThrows = false, mThrowsFar = false;
    bool mHasPlacedCharge = false;  // ready to be detonated
    std::optional<ItemClass> mItem; // the selected device or charge
    bool mIsItemInUse = false;
};

MotionFacts ReadMotionFacts(const SimHuman& human);
