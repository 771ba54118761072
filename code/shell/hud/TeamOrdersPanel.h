#pragma once

#include "code/shell/hud/HUDPanel.h"

// What the player's squad was told last.
class TeamOrdersPanel : public HUDPanel {
protected:
    void Refresh() override;
    void DrawPieces() override { PutTextPlate(); }
};
