#pragma once

#include "code/shell/hud/HUDPanel.h"

class FireTeamAI;

// The current order of the player's squad.
class TeamOrdersPanel : public HUDPanel {
public:
    static std::uint32_t GetTextId(const FireTeamAI& squad);

protected:
    void Refresh() override;
    void DrawPieces() override { PutTextPlate(); }
};
