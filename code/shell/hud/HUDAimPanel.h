#pragma once

#include "code/shell/hud/HUDPanel.h"

// Shown in the middle of the scope: whether the aim is steady, the remaining breath, and the distance.
class HUDAimPanel : public HUDPanel {
public:
    HUDAimPanel() : HUDPanel(8) {}
    void Update() override;

protected:
    void Refresh() override;
    void DrawPieces() override;
};
