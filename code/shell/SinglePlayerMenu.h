#pragma once

#include "code/shell/LoadoutMenu.h"

// Mission, briefing and squad, before a mission starts.
class SinglePlayerMenu final : public LoadoutMenu {
public:
    SinglePlayerMenu();
    void SetVisible(bool on) override;

    void EnableButtons(bool hasBriefing, bool hasMission); // as the player has chosen

private:
    void OnButton(std::uint16_t child) override;
    void OnLeave(std::uint16_t next) override;
    void KeepChoice();
    void Start();
};
