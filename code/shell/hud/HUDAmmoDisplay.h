#pragma once

#include "code/shell/hud/HUDPanel.h"

// The rounds in the magazine, as a number and as a bar.
class HUDAmmoDisplay : public HUDPanel {
public:
    HUDAmmoDisplay() : HUDPanel(2) {}

protected:
    void Refresh() override
    {
        const HUDStatus& status = GetStatus();
        ShowText(0, !status.human             ? BFString(" ")
                    : status.weapon.isCounted ? BFString(std::to_string(status.weapon.rounds))
                                              : BFString("---"));
    }
    void DrawPieces() override
    {
        constexpr std::size_t kBar = 1, kFill = 2;
        const auto& weapon = GetStatus().weapon;
        PutPiece(kBar, kBarPlace, GetForegroundColor());
        const float part = weapon.capacity > 0 ? float(weapon.rounds) / float(weapon.capacity) : 0;
        PutPiece(kFill, GetFillPlace(part), GetForegroundColor());
    }
};
