#pragma once

#include "code/shell/hud/HUDPanel.h"

// Frames the view while the player spectates, looks through a security camera, or chooses where to respawn.
// Two buttons switch to the next or previous player, camera or zone.
class HUDSpectatorPanel : public HUDPanel {
public:
    bool HandleMessage(const BFGameMessage& message) override;
    bool IsWanted() const override { return GetStatus().LooksElsewhere(); }

protected:
    void Refresh() override;
    void DrawPieces() override;
};
