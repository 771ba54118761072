#pragma once

#include "code/shell/hud/HUDPanel.h"

// A bar of three parts; it is empty for the dead.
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
