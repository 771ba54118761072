#pragma once

// The way from any screen into a mission. The menus are unloaded on it, so it begins with the next update.
void LaunchMission(); // the active one, alone
