#pragma once

#include "code/shell/hud/HUDPanel.h"

#include <array>

// Signs at places of the screen: locks, and the door that one could use. Who shows one repeats it each frame.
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
        float fill; // of its bar, from 0 to 1
        bool isShown = false;
    };
    static constexpr std::uint32_t kDoor = 2;
    static const BFHandlerRow<HUDScreenMarkers> kRows[1];
    void HandleMarker(const BFGameMessage& message);

    std::array<Marker, 3> mMarkers;
    bool mIsOpen = false; // the door
};
