#pragma once

#include "common/code/core/BFString.h"

// These enter a mission from any screen. From a menu, they wait for the next update, since entering a mission
// unloads all menus, including the caller.
void LaunchMission(); // the active mission, as single-player
// If loading fails, the game state stays as it is and a message box opens over the owner's screen.
void LoadSavedGame(BFString file, std::uint16_t owner);
