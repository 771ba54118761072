#pragma once

#include "code/shell/hud/HUDPanel.h"

// What is special about the player's place: on a ladder, at a security camera, or out of the game for a
// while. There are two, one for who is out and for who watches cameras, as these come and go otherwise.
class HUDStatusLine : public HUDPanel {
public:
    bool IsWanted() const override { return !GetText().IsEmpty(); }
    void Align(std::uint16_t areaWidth, std::uint16_t areaHeight) override // it is of the upper view
    {
        HUDPanel::Align(areaWidth, std::uint16_t(IsScreenSplit() ? areaHeight / 2 : areaHeight));
    }

protected:
    void Refresh() override { ShowText(0, GetText()); }
    void DrawPieces() override {}

private:
    BFString GetText() const; // empty: nothing
};
