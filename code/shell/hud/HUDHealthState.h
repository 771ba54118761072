#pragma once

#include "code/shell/hud/HUDPanel.h"

// The health of the view's human, as a bar of three parts. The bar is empty after death.
class HUDHealthState : public HUDPanel {
public:
    HUDHealthState() : HUDPanel(2) {}

protected:
    void DrawPieces() override
    {
        constexpr std::size_t kIcon = 1, kFirstBar = 2;
        PutPiece(kIcon, kIconPlace, GetForegroundColor());
        PutPiece(kFirstBar + GetStatus().health, kBarPlace, GetForegroundColor());
    }
};
