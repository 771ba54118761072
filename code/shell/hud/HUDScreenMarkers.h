#pragma once

#include "code/shell/hud/HUDPanel.h"

#include <array>

// Markers at positions on the screen: locks, and a door in reach. Senders repeat them each frame.
class HUDScreenMarkers : public HUDPanel {
public:
    HUDScreenMarkers() : HUDPanel(9) {}
    void Subscribe() override;
    void Unsubscribe() override;

protected:
    void DrawPieces() override;

private:
    struct Marker {
        float x, y;
        float fill; // filled part of the bar, from 0 to 1
        bool isShown = false;
    };
    static constexpr std::uint32_t kDoor = 2;
    static const BFHandlerRow<HUDScreenMarkers> kRows[1];
    void HandleMarker(const BFGameMessage& message);

    std::array<Marker, 3> mMarkers;
    bool mIsOpen = false; // refers to the door
};
