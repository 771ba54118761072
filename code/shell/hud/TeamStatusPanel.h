#pragma once

#include "code/shell/hud/HUDPanel.h"

#include <array>

// The names and health of the player's teammates.
class TeamStatusPanel : public HUDPanel {
public:
    static constexpr std::uint32_t kMates = 3;

    TeamStatusPanel() : HUDPanel(kMates) {}

protected:
    void Refresh() override;
    void DrawPieces() override;

private:
    std::array<std::uint32_t, kMates> mHealth = {};
    std::uint32_t mCount = 0;
};
