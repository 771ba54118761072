#pragma once

#include "common/code/core/BFVector3.h"
#include "common/code/sound/SndEmitterRef.h"

#include <cstdint>

enum class ExplosionVisual : std::uint8_t;
class SimHuman;

enum class OwnSound : std::int32_t { // of the player, which nobody else hears
    FireMode = 19,
    GearRuns = 44,
    GearWalks,
    Weapon = 57,
    Crouch,
    StandUp,
    Scope,
    PistolScope,
    Item,
    WomanHit = 0x10000,
    ManHit,
    BulletHit = 0x10009,
    GasBegins = 0x5F0001
};

constexpr float kDeafeningReach = 12; // of a blast

// What people and things sound like. Without a sound card all of this does nothing.
void PlaySoundAt(std::int32_t event, const BFVector3& point);
void PlayExplosionSound(ExplosionVisual kind, const BFVector3& point); // who is near goes deaf for a while
void PlayLargeExplosionSound(const BFVector3& point);                  // of a thing that bursts
void PlayDestructionSound(std::int32_t kind, const BFVector3& point);  // of a thing, by its "objectDType="
void PlayHumanSound(const SimHuman& human, std::int32_t event);        // the player's own are in his ears
void PlayOwnSound(const SimHuman& human, OwnSound sound);              // nothing for other people
// One that goes on until it is let go: it goes with him, and ends with him.
SndEmitterRef HoldHumanSound(const SimHuman& human, std::int32_t event, float fadeIn = 0, float delay = 0);
