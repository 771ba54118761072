#pragma once

#include "common/code/ui/BFNumberBox.h"
#include "common/code/ui/BFTexturePiece.h"

// Shows its number as a bar. The keys for left and right move it while it has the focus.
class BFSlider : public BFWithPieces<BFNumberBox, 2> {
public:
    void Read(std::istream& in) override;
    bool HandleMessage(const BFGameMessage& message) override;
    void OnFocusChanged(bool gained) override { SetHighlighted(gained); }
    void Step(int direction) override;
    std::uint32_t GetFrameCount() const override { return 4; }
    void BuildGeometry() override;
};
