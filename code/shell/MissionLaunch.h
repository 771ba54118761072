#pragma once

#include "common/code/core/BFString.h"

// The ways from any screen into a mission. The menus are unloaded on them, so both begin with the next
// update.
void LaunchMission(); // the active one, alone
// One that can't be loaded changes nothing; a box over the owner's screen tells it.
void LoadSavedGame(BFString file, std::uint16_t owner);
