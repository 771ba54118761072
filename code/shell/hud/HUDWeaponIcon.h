#pragma once

#include "code/shell/hud/HUDPanel.h"

// The weapon in hand, with its attachment.
class HUDWeaponIcon : public HUDPanel {
protected:
    void Refresh() override { ChangeTexture(GetStatus().weapon.picture, true); }
    void DrawPieces() override
    {
        constexpr std::uint32_t kLastConfiguration = 5;
        const auto& weapon = GetStatus().weapon;
        const std::size_t configuration =
            weapon.configuration <= kLastConfiguration ? weapon.configuration : 0;
        if (HasPicture()) {
            PutPiece(1 + configuration, {3, 0, 64, 32}, GetForegroundColor());
        }
    }
};
