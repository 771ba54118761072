#pragma once

#include "code/shell/hud/HUDPanel.h"

// The progress of an action that takes time.
class HUDGauge : public HUDPanel {
public:
    HUDGauge() : HUDPanel(2) {}

protected:
    void DrawPieces() override
    {
        PutPiece(0, kBarPlace, GetForegroundColor());
        PutPiece(1, GetFillPlace(GetStatus().useDone), GetForegroundColor());
    }
};
