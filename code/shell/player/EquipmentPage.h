#pragma once

#include "code/shell/ShellPanel.h"

// One of two pages beside the picture of the soldier. During a mission there is no picture, and they move
// next to the menu.
class EquipmentPage : public ShellPanel {
public:
    void Align(std::uint16_t areaWidth, std::uint16_t areaHeight) override;
    void SetVisible(bool on) override;
};
