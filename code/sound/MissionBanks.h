#pragma once

#include <string>
#include <string_view>

// Loads the recordings that the mission needs, once its map stands. Those of the last one have been unloaded.
void LoadMissionBanks();

std::string GetBankPrefix(std::string_view map); // of the map's own banks, or of those of another map
