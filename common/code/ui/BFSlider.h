#pragma once

#include "common/code/ui/BFNumberBox.h"
#include "common/code/ui/BFTexturePiece.h"

// Shows its number as a bar. The pointer changes it, as do the left and right keys while it has the focus.
class BFSlider : public BFWithPieces<BFNumberBox, 2> {
public:
    void Read(std::istream& in) override;
    BFComponent* HitTest(std::int16_t x, std::int16_t y) override; // never returns a child
    bool FollowsPointer() const override { return true; }
    void OnClick(int x, int y, bool withSound) override;
    void OnFocusChanged(bool gained) override { SetHighlighted(gained); }
    std::uint32_t GetFrameCount() const override { return 4; }
    void BuildGeometry() override;

private:
    int GetMargin(); // in pixels
};
