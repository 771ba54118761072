#pragma once

#include "code/shell/ShellMenu.h"

// Mission, briefing and squad, before a mission starts.
class SinglePlayerMenu final : public ShellMenu {
public:
    SinglePlayerMenu();
    void SetVisible(bool on) override;

private:
    void OnButton(std::uint16_t child) override;
    void OnLeave(std::uint16_t next) override;
    void ShowSquadLeader();
    void Start();
};
