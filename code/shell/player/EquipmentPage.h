#pragma once

#include "code/shell/ShellPanel.h"

// One of two pages that stand beside the picture of the soldier. Over a mission there is none, and they move
// up to the menu.
class EquipmentPage : public ShellPanel {
public:
    void Align(std::uint16_t areaWidth, std::uint16_t areaHeight) override;
    void SetVisible(bool on) override;
};
