#pragma once

#include "code/simulation/Loadout.h"

// What a soldier carries in a match until the player chooses something else. The class is one bit, or 0 in
// games without classes.
const std::array<Loadout::Slot, 4>& GetDefaultLoadout(bool isCorvale, std::uint32_t playerClass);
