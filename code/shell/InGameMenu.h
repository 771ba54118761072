#pragma once

#include "code/shell/ShellMenu.h"

// Over a mission, which waits meanwhile.
class InGameMenu final : public ShellMenu {
public:
    InGameMenu();
    void SetVisible(bool on) override;
    void Close() override;
    void ReturnToLinked() override; // out of the mission, if the player really wants to

private:
    void OnButton(std::uint16_t child) override;
    void ShowObjectives(bool slides);
    void ShowEquipment(bool slides);
};
