#pragma once

#include "code/shell/hud/HUDPanel.h"

// In the middle of the scope: whether the aim is steady, the breath that is left, and the distance.
class HUDAimPanel : public HUDPanel {
public:
    HUDAimPanel() : HUDPanel(8) {}
    void Update() override;

protected:
    void Refresh() override;
    void DrawPieces() override;
};
