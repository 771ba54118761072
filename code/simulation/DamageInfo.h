#pragma once

#include "common/code/core/BFVector3.h"

#include <cstdint>

enum DamageKind : std::uint16_t { // bits
    kFatalDamage = 0x1,
    kBulletDamage = 0x2,
    kBlastDamage = 0x4,
    kPassedThroughDamage = 0x8,
    kBlastCoreDamage = 0x10, // so close to the blast that nothing withstands it
    kPelletDamage = 0x10,    // for bullets, the same bit marks shotgun pellets
    // For people only:
    kStunDamage = 0x40,
    kBlindDamage = 0x80,
    kBurnDamage = 0x100,
    kGasDamage = 0x200
};

// Parts of DamageInfo::mPart for people: the bone, and a flag on hits that count in the shooter's statistics.
constexpr std::uint32_t kBoneMask = 0xFF, kCountedHit = 0x100;

struct DamageInfo {
    std::int32_t mSource = -1; // object id; -1: none
    std::int8_t mAmount = 0;
    BFVector3 mOrigin;    // where the shot or blast came from
    BFVector3 mDirection; // points from the blast to the object; zero for a shot
    float mForce = 0;
    std::uint16_t mKind = 0;
    BFVector3 mPoint, mNormal; // shots: relative to the part; blasts: in world space
    std::uint32_t mPart = 0;
};

struct ImpulseInfo {
    std::int32_t mSource = -1;
    float mForce = 0;
    BFVector3 mPoint, mDirection; // in world space
    std::uint32_t mPart = 0;
};
