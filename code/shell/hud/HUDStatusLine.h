#pragma once

#include "code/shell/hud/HUDPanel.h"

// Shown on a ladder, at a security camera, and while waiting to respawn. The first player has a separate line
// for respawning; the second player of a split screen has one line for everything.
class HUDStatusLine : public HUDPanel {
public:
    bool IsWanted() const override { return !GetText().IsEmpty(); }
    void Align(std::uint16_t areaWidth, std::uint16_t areaHeight) override; // aligns it within its view

protected:
    void Refresh() override { ShowText(0, GetText()); }
    void DrawPieces() override { PutTextPlate(); }

private:
    BFString GetText() const; // empty: nothing to show
};
