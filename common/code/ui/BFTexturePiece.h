#pragma once

#include "common/code/ui/BFComponent.h"

#include <cmath>

// Resizable widgets are assembled from pieces of their texture: caps of a fixed size, a middle that
// stretches, an icon.
struct BFTexturePiece {
    BFArea texture;              // from 0 to 1
    float width = 0, height = 0; // in pixels

    BFArea MirroredAcross() const { return {texture.right, texture.top, texture.left, texture.bottom}; }
    BFArea MirroredDown() const { return {texture.left, texture.bottom, texture.right, texture.top}; }
};

// Adds texture pieces to a component class. Pieces missing from the shell file have no size.
template <class Base, std::size_t kPieceCount> class BFWithPieces : public Base {
public:
    void Read(std::istream& in) override
    {
        Base::Read(in);
        this->BFComponent::ResetImageSize(); // avoids a division by 0 below
        const auto width = float(this->mImageWidth), height = float(this->mImageHeight);
        const std::vector<BFArea>& areas = this->mExtraRects;
        for (std::size_t i = 0; i < std::min(kPieceCount, areas.size()); ++i) {
            const auto& [left, top, right, bottom] = areas[i];
            mPieces[i] = {{left / width, top / height, right / width, bottom / height},
                          std::abs(right - left + 1),
                          std::abs(bottom - top + 1)};
        }
    }

protected:
    std::array<BFTexturePiece, kPieceCount> mPieces;
};
