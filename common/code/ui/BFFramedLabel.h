#pragma once

#include "common/code/ui/BFLabel.h"
#include "common/code/ui/BFTexturePiece.h"

// A label in a frame of any width: a cap, its mirror image and a middle. The disabled state has its own
// texture pieces.
class BFFramedLabel : public BFWithPieces<BFLabel, 4> {
public:
    std::uint32_t GetFrameCount() const override { return 3; }
    void BuildGeometry() override;
};
