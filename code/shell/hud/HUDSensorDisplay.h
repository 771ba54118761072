#pragma once

#include "code/shell/hud/HUDPanel.h"

class BFDynamicMeshEx;

// The squad's sensor: people nearby as seen from above, with the view direction at the top. One pixel is one
// unit of the world. Senders repeat everything each frame.
class HUDSensorDisplay : public HUDPanel {
public:
    HUDSensorDisplay();
    ~HUDSensorDisplay() override;
    void Subscribe() override;
    void Unsubscribe() override;
    void CreateResources() override;
    void ReleaseResources() override;
    void Update() override;

protected:
    void DrawPieces() override;

private:
    static constexpr std::uint32_t kMostBlips = 34, kMostCones = 2;
    struct Blip {
        std::size_t piece;
        BFVector2 place; // relative to the panel's corner
    };
    struct Cone { // a security camera's field of view
        std::array<BFVector2, 3> corners;
        BFColor colour;
    };
    static const BFHandlerRow<HUDSensorDisplay> kRows[6];

    BFVector2 ToPanel(const BFVector2& way) const; // `way` is relative to the player
    void DrawCones();
    void SwitchOff();
    void HandleSensor(const BFGameMessage& message);
    void AddBlip(const BFGameMessage& message);
    void AddCone(const BFGameMessage& message);
    void HandleReset(const BFGameMessage&) { SwitchOff(); }
    void HandleDeath(const BFGameMessage& message);

    std::vector<Blip> mBlips;
    std::vector<Cone> mCones;
    BFRef<BFDynamicMeshEx> mConeMesh; // null without a renderer
};
