#pragma once

#include "common/code/sound/SndEmitterRef.h"

#include <cstdint>

class Firearm;
class SimHuman;

// A pull of the trigger, or its end. What is answered is a loop, which goes on while shots keep it.
SndEmitterRef PlayGunSound(const SimHuman& human, const Firearm& gun, std::int32_t event);
void PlayShotSounds(const SimHuman& human, const SndEmitterRef& loop); // with each shot: its case falls
void PlayEmptyMagazineSound(const SimHuman& human, const Firearm& gun);
