#pragma once

#include "common/code/ui/BFButton.h"
#include "common/code/ui/BFTexturePiece.h"

// A bar of any width, as high as its texture pieces. The selected state has its own pieces.
class BFBarButton : public BFWithPieces<BFButton, 6> {
public:
    BFBarButton() { mClickSound = kSilent; }
    std::uint32_t GetFrameCount() const override { return 3; }
    void BuildGeometry() override;
};
