#pragma once

#include "code/shell/hud/HUDPanel.h"

// Why the player can't do what he otherwise could.
class HUDStatusLine : public HUDPanel {
public:
    bool IsWanted() const override { return GetStatus().isOnLadder; }

protected:
    void Refresh() override;
    void DrawPieces() override {}
};
