#pragma once

#include "common/code/core/BFVector3.h"

#include <cstdint>

enum class ExplosionVisual : std::uint8_t;
class Firearm;
class SimHuman;

enum class OwnSound : std::int32_t { // of the player, which nobody else hears
    FireMode = 19,
    Weapon = 57,
    Crouch,
    StandUp,
    Scope,
    PistolScope,
    Item,
    WomanHit = 0x10000,
    ManHit,
    GasBegins = 0x5F0001
};

// What people and things sound like. Without a sound card all of this does nothing.
void LoadMissionSounds(); // after those of the last mission have been unloaded
void PlaySoundAt(std::int32_t event, const BFVector3& point);
void PlayExplosionSound(ExplosionVisual kind, const BFVector3& point);
void PlayHumanSound(const SimHuman& human, std::int32_t event); // the player's own are in his ears
void PlayOwnSound(const SimHuman& human, OwnSound sound);       // nothing for other people
void PlayShotSound(const SimHuman& human, const Firearm& gun, std::int32_t event);
void PlayEmptyMagazineSound(const SimHuman& human, const Firearm& gun);
