#pragma once

#include "code/shell/hud/HUDPanel.h"

// The crosshair in the middle of the view: four marks as far apart as the shots spread, the name of a friend
// below it, and around it the directions from which the player was hit. Who aims through the sight of his gun
// sees its mark there, even where the crosshair is switched off.
class HUDReticule : public HUDPanel {
public:
    HUDReticule();
    ~HUDReticule() override;
    void CreateResources() override;
    void ReleaseResources() override;
    void Render() override;
    void RenderOverlay() override;

protected:
    void DrawPieces() override;

private:
    Point GetMiddle() const; // of the view, from its corner
    bool IsCrosshairShown() const;
    BFColor GetCrosshairColour() const;
    void DrawCrosshair();
    void DrawSight();
    void DrawDamageDirections();

    std::unique_ptr<BFComponentModel> mHits; // they have a picture of their own
};
