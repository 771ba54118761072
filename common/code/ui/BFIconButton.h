#pragma once

#include "common/code/ui/BFButton.h"
#include "common/code/ui/BFTexturePiece.h"

// A box of any size with an icon in its corner, such as a check box. It clicks without a sound.
class BFIconButton : public BFWithPieces<BFButton, 6> {
public:
    BFIconButton() { mClickSound = kSilent; }
    void Read(std::istream& in) override;
    void OnClick(int x, int y, bool withSound) override;
    std::uint32_t GetFrameCount() const override { return 2; }
    void BuildGeometry() override;

private:
    bool mIsIconInCorner = false; // otherwise slightly inset
};
