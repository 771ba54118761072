#pragma once

#include "code/shell/hud/HUDPanel.h"

// The crosshair in the middle of the view: four marks that show the spread of shots, the name of a friend
// below, and around it the directions of recent hits on the player. Aiming through a gun's sight shows the
// mark of the sight instead, even if the crosshair is switched off.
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
    Point GetMiddle() const; // middle of the view, relative to its corner
    bool IsCrosshairShown() const;
    BFColor GetCrosshairColour() const;
    void DrawCrosshair();
    void DrawSight();
    void DrawDamageDirections();

    std::unique_ptr<BFComponentModel> mHits; // hits use a separate picture
};
