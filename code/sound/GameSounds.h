#pragma once

#include "common/code/core/BFVector3.h"
#include "common/code/sound/SndEmitterRef.h"

#include <cstdint>

enum class ExplosionVisual : std::uint8_t;
class SimHuman;

enum class OwnSound : std::int32_t { // heard only by the player who makes them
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

constexpr float kDeafeningReach = 12; // nearer blasts deafen the player; in metres

// Sounds of people and objects. Without a sound device, these functions do nothing.
void PlaySoundAt(std::int32_t event, const BFVector3& point);
void PlayExplosionSound(ExplosionVisual kind, const BFVector3& point); // also deafens players nearby
void PlayLargeExplosionSound(const BFVector3& point);                  // for exploding objects
void PlayDestructionSound(std::int32_t kind, const BFVector3& point);  // `kind`: "objectDType=" of the model
void PlayHumanSound(const SimHuman& human, std::int32_t event);  // a player's own sound plays at the listener
void PlayReloadSound(const SimHuman& human, std::int32_t event); // ends if the person dies
void PlayOwnSound(const SimHuman& human, OwnSound sound);        // silent for other people
// Starts a sound that lasts until it is released. It moves with the person, and ends if they die.
SndEmitterRef HoldHumanSound(const SimHuman& human, std::int32_t event, float fadeIn = 0, float delay = 0);
// Starts a sound at a fixed point, after a delay in seconds. It lasts until it is released.
SndEmitterRef HoldSoundAt(std::int32_t event, const BFVector3& point, float delay);
