#pragma once

#include <string>
#include <string_view>

// Loads the mission's sound banks. The map must be loaded, and the last mission's banks unloaded.
void LoadMissionBanks();

std::string GetBankPrefix(std::string_view map); // some maps use the banks of another one
