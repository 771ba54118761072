#pragma once

#include "common/code/core/BFVector3.h"

#include <cstdint>

enum DamageKind : std::uint16_t { // bits
    kFatalDamage = 0x1,
    kBulletDamage = 0x2,
    kBlastDamage = 0x4,
    kPassedThroughDamage = 0x8,
    kBlastCoreDamage = 0x10, // so near to the blast that nothing withstands it
    kPelletDamage = 0x10,    // the same bit of a bullet: from a shotgun
    // Of people:
    kStunDamage = 0x40,
    kBlindDamage = 0x80,
    kBurnDamage = 0x100,
    kGasDamage = 0x200
};

// The part of a person that was hit is a bone. Shots that count for the shooter's record have the flag.
constexpr std::uint32_t kBoneMask = 0xFF, kCountedHit = 0x100;

// A wound: who caused it, how much, from where, and what was hit.
struct DamageInfo {
    std::int32_t mSource = -1; // the object id; -1: none
    std::int8_t mAmount = 0;
    BFVector3 mOrigin;    // of the shot or the blast
    BFVector3 mDirection; // from the blast to the object; zero for a shot
    float mForce = 0;
    std::uint16_t mKind = 0;
    BFVector3 mPoint, mNormal; // of a shot in the frame of the part, of a blast in the world
    std::uint32_t mPart = 0;
};

struct ImpulseInfo { // a push
    std::int32_t mSource = -1;
    float mForce = 0;
    BFVector3 mPoint, mDirection; // in the world
    std::uint32_t mPart = 0;
};
