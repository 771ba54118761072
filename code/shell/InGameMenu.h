#pragma once

#include "code/shell/ShellMenu.h"

// The menu over a single-player mission, which pauses while the menu is open.
class InGameMenu final : public ShellMenu {
public:
    InGameMenu();
    void SetVisible(bool on) override;
    void Close() override;
    void ReturnToLinked() override; // leaves the mission if the player confirms

private:
    void OnButton(std::uint16_t child) override;
    void ShowObjectives(bool slides);
    void ShowEquipment(bool slides);
};
