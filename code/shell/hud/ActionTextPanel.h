#pragma once

#include "code/shell/hud/HUDPanel.h"

// What the player can do with what he looks at, or order his squad to do.
class ActionTextPanel : public HUDPanel {
public:
    bool IsWanted() const override { return GetActionTextId() != kNoString; }
    std::uint32_t GetActionTextId() const; // kNoString: nothing

protected:
    void Refresh() override;
    void DrawPieces() override { PutTextPlate(); }
};
