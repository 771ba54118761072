#pragma once

#include "common/code/sound/SndEmitterRef.h"

#include <cstdint>

class Firearm;
class SimHuman;

// Plays a sound of the gun. A looping one is returned, and ends unless each shot extends it.
SndEmitterRef PlayGunSound(const SimHuman& human, const Firearm& gun, std::int32_t event);
void PlayShotSounds(const SimHuman& human, const SndEmitterRef& loop); // extends the loop; a case drops
void PlayEmptyMagazineSound(const SimHuman& human, const Firearm& gun);
