#pragma once

#include "common/code/core/BFVector3.h"

#include <cstdint>

class Firearm;
class SimDoor;
class SimHuman;

// What people and things sound like. Without a sound card all of this does nothing.
void LoadMissionSounds(); // after those of the last mission have been unloaded
void PlaySoundAt(std::int32_t event, const BFVector3& point);
void PlayHumanSound(const SimHuman& human, std::int32_t event); // the player's own are in his ears
void PlayShotSound(const SimHuman& human, const Firearm& gun, std::int32_t event);
void PlayEmptyMagazineSound(const SimHuman& human, const Firearm& gun);

enum class DoorSound { Opens, Moves, Shuts };
void PlayDoorSound(const SimDoor& door, DoorSound sound);
