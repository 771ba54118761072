#pragma once

#include "code/shell/hud/HUDPanel.h"

// Tells when the player is on a ladder, at a security camera, or out of the game for a while. The first
// player has a line for being out and one for the rest; the second player of a split screen has one for all.
class HUDStatusLine : public HUDPanel {
public:
    bool IsWanted() const override { return !GetText().IsEmpty(); }
    void Align(std::uint16_t areaWidth, std::uint16_t areaHeight) override; // in its view

protected:
    void Refresh() override { ShowText(0, GetText()); }
    void DrawPieces() override { PutTextPlate(); }

private:
    BFString GetText() const; // empty: nothing to show
};
