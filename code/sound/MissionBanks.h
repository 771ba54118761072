#pragma once

#include <string>
#include <string_view>

// Loads the sound banks of the mission once its map is loaded. Those of the last mission have been unloaded.
void LoadMissionBanks();

std::string GetBankPrefix(std::string_view map); // some maps use the banks of another one
