#pragma once

#include "common/code/ui/BFComponent.h"

// Whether "equip_icons/" has a picture of the item.
bool HasEquipIcon(const BFString& item);

// An item without a picture gets the placeholder of its slot: 0 and 1 are guns, 2 and 3 other equipment.
void ShowEquipIcon(BFComponent& icon, std::size_t slot, const BFString& item);
