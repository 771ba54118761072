#pragma once

#include "code/simulation/Loadout.h"

// What a soldier carries in a match until his player has chosen. A class has one bit; 0 is for games without
// classes.
const std::array<Loadout::Slot, 4>& GetDefaultLoadout(bool isCorvale, std::uint32_t playerClass);
