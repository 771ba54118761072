#pragma once

#include "code/shell/hud/HUDPanel.h"

// What can be thrown or used next: how many, or how long until it goes off.
class HUDItemDisplay : public HUDPanel {
protected:
    void Refresh() override;
    void DrawPieces() override
    {
        if (HasPicture()) {
            PutPiece(1, {5, 0, 64, 32}, GetForegroundColor());
        }
    }
};
