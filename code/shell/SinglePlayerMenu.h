#pragma once

#include "code/shell/LoadoutMenu.h"

// The menu before a single-player mission, with mission selection, briefing and squad.
class SinglePlayerMenu final : public LoadoutMenu {
public:
    SinglePlayerMenu();
    void SetVisible(bool on) override;

    void EnableButtons(bool hasBriefing, bool hasMission); // for the selected mode and mission

private:
    void OnButton(std::uint16_t child) override;
    void OnLeave(std::uint16_t next) override;
    void KeepChoice();
    void Start();
};
