#pragma once

#include "common/code/ui/BFButton.h"
#include "common/code/ui/BFTexturePiece.h"

// A bar of any width with an arrow at its end. It has texture pieces for four states.
class BFArrowBarButton : public BFWithPieces<BFButton, 16> {
public:
    BFArrowBarButton() { mClickSound = kSilent; }
    std::uint32_t GetFrameCount() const override { return 5; }
    void BuildGeometry() override;
};
