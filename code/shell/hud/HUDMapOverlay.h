#pragma once

#include "code/shell/hud/HUDMarkers.h"
#include "code/shell/hud/HUDOverlay.h"
#include "code/shell/hud/HUDPanel.h"

// The body of the HUD, one for each view. It marks things in the world: usable objects with corners around
// them, and in matches the player's teammates, the goals and the flag carrier.
class HUDMapOverlay : public HUDPanel {
public:
    HUDMapOverlay();
    ~HUDMapOverlay() override;
    void Align(std::uint16_t areaWidth, std::uint16_t areaHeight) override;
    void CreateResources() override;
    void ReleaseResources() override;
    void Update() override;
    void RenderOverlay() override; // draws names

protected:
    void DrawPieces() override;

private:
    const HUDMarkers& GetMarkers() const;
    void ShowCamera() const;
    float GetEmblemHeight() const;
    float GetNameY(const HUDMarkers::Mate& mate) const;
    void DrawEmblems();
    void DrawGoals();
    void DrawFlag();
    void DrawSign(const BFVector3& point, const BFArea& piece, std::uint8_t holder);

    std::unique_ptr<BFComponentModel> mEmblems;
    int mEmblemTeam = -1;
    HUDOverlay mSign;
    HUDProgressOverlay mProgress;
};
