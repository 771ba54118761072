#pragma once

#include "code/shell/hud/HUDPanel.h"

// The current item, with its count or, for a bomb, the time on its timer.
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
