#pragma once

#include "code/shell/hud/HUDPanel.h"

// In the middle of the scope: whether one aims steadily, how long the breath lasts, and how far it is.
class HUDAimPanel : public HUDPanel {
public:
    HUDAimPanel() : HUDPanel(8) {}
    void Update() override;

protected:
    void Refresh() override;
    void DrawPieces() override;
};
