#pragma once

#include "code/shell/hud/HUDPanel.h"

// Frames the view while one looks through the eyes of others, through a security camera, or at the places
// where one can come back. Two buttons lead to the next and to the one before.
class HUDSpectatorPanel : public HUDPanel {
public:
    bool HandleMessage(const BFGameMessage& message) override;
    bool IsWanted() const override { return GetStatus().LooksElsewhere(); }

protected:
    void Refresh() override;
    void DrawPieces() override;
};
