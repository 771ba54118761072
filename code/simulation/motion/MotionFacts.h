#pragma once

#include "code/data/GunFile.h"

class SimHuman;

// All that decides how a person moves. Nothing else of him counts.
struct MotionFacts {
    enum class Kind { Soldier, Terrorist, Mercenary, Mob, Civilian };

    bool Has(int keys) const { return (mKeys & keys) != 0; }
    bool IsCrouched() const;
    bool IsFast() const;
    bool IsMoving() const;

    Kind mKind = Kind::Soldier;
    bool mIsPlayer = false; // else the AI leads him
    bool mIsDead = false;
    bool mIsHitFromBehind = false; // the last time
    std::uint32_t mStance = 0;
    std::uint32_t mAlertness = 0; // 0 and 1 relaxed, 2 wary, 3 and 4 fighting, 5 given up
    std::uint16_t mKeys = 0;
    float mSpeedFactor = 1;
    bool mTurnsLeft = false, mTurnsRight = false;
    bool mIsAiming = false;
    bool mIsLed = false; // a hostage who follows somebody
    WeaponClass mWeapon = WeaponClass::None;
    GripType mGrip = GripType::UnderBarrel;
};

MotionFacts ReadMotionFacts(const SimHuman& human);
