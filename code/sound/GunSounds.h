#pragma once

#include "common/code/sound/SndEmitterRef.h"

#include <cstdint>

class Firearm;
class SimHuman;

// Plays a sound of the gun. Looping sounds are returned, and end unless PlayShotSounds extends them.
SndEmitterRef PlayGunSound(const SimHuman& human, const Firearm& gun, std::int32_t event);
void PlayShotSounds(const SimHuman& human, const SndEmitterRef& loop); // also plays the falling case
void PlayEmptyMagazineSound(const SimHuman& human, const Firearm& gun);
