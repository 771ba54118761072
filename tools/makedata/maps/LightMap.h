#pragma once

#include "tools/makedata/maps/LevelLight.h"
#include "tools/makedata/pictures/Painter.h"

// The lighting of a level's flat faces, in one texture.
class LightMap {
public:
    LightMap(const LevelLight& light, const BFString& texture);

    void Paint(const LevelRoom& room, Panel& panel); // also sets the panel's light map coordinates
    const BFString& GetTexture() const { return mTexture; }
    const PaintedPicture& GetPicture() const { return mPicture; }
    BFString GetLightningTexture() const { return "lightning_" + std::string(mTexture); }
    const PaintedPicture& GetLightningPicture() const { return mLightningPicture; }
    bool IsFull() const { return mIsFull; } // a panel didn't fit

private:
    struct Shelf { // panels of about the same height, side by side
        std::uint32_t top, height, used;
    };
    Shelf* FindShelf(std::uint32_t width, std::uint32_t height);

    const LevelLight& mLight;
    BFString mTexture;
    PaintedPicture mPicture, mLightningPicture; // the latter only covers rooms with lightning
    std::vector<Shelf> mShelves;
    bool mIsFull = false;
};
