#pragma once

#include "code/shell/ShellMenu.h"

// The first screen of the game. Players also return here when they leave a mission.
class MainMenu final : public ShellMenu {
public:
    MainMenu();
    void SetVisible(bool on) override;

    void ShowCreditsNext() { mShowsCredits = true; } // when the menu next opens, as after the last mission

private:
    void OnButton(std::uint16_t child) override;
    void EnterFrontEnd();

    bool mShowsCredits = false;
};
