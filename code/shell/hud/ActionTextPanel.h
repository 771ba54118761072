#pragma once

#include "code/shell/hud/HUDPanel.h"

// Names what the player can do with the object in view, or order the squad to do.
class ActionTextPanel : public HUDPanel {
public:
    bool IsWanted() const override { return GetActionTextId() != kNoString; }
    std::uint32_t GetActionTextId() const; // kNoString: nothing

protected:
    void Refresh() override;
    void DrawPieces() override { PutTextPlate(); }
};
