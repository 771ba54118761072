#pragma once

#include "code/shell/hud/HUDPanel.h"

// The current order of the player's squad.
class TeamOrdersPanel : public HUDPanel {
protected:
    void Refresh() override;
    void DrawPieces() override { PutTextPlate(); }
};
