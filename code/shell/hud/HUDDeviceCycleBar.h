#pragma once

#include "code/shell/hud/HUDPanel.h"

// The charge of the squad's special vision.
class HUDDeviceCycleBar : public HUDPanel {
public:
    HUDDeviceCycleBar() : HUDPanel(3) {}
    bool IsWanted() const override { return GetStatus().isPlayerLed && GetStatus().vision.charge < 1; }

protected:
    void DrawPieces() override
    {
        constexpr std::size_t kIcon = 1, kBar = 2, kFill = 3;
        const auto& vision = GetStatus().vision;
        const BFColor colour = vision.isEmpty ? GetTableColour(kAlertColour) : GetForegroundColor();
        PutPiece(kBar, kBarPlace, colour);
        PutPiece(kIcon, kIconPlace, colour);
        PutPiece(kFill, GetFillPlace(vision.charge), colour);
    }
};
