#pragma once

#include "common/code/ui/BFComponent.h"

// Equipment on its buttons: each piece has a picture in "equip_icons/".
bool HasEquipIcon(const BFString& item);

// Without a picture of its own it shows that of the kind which belongs into the slot: 0 and 1 guns, 2 and 3
// others.
void ShowEquipIcon(BFComponent& icon, std::size_t slot, const BFString& item);
