#pragma once

#include "common/code/core/BFPixel.h"
#include "common/code/core/BFVector2.h"
#include "common/code/core/records/DataRecord.h"

#include <vector>

// Pictures as assets/sample-src/pictures*.xml describe them.

// A layer over the whole picture; its shape determines where it hides the layers below. Places and lengths
// are fractions of the picture's width or height, but edge, gap, fray and relief are in pixels.
struct PictureLayer : DataRecord<PictureLayer> {
    static const Form<PictureLayer> kForm;
    enum class Shape : std::uint32_t {
        Plain,
        Noise,
        Cracks,
        Tiles,
        Stones,
        Box,
        Spot,
        Right,
        Down,
        Polygon,
        Text
    };

    Shape mShape = Shape::Plain;
    BFVector3 mColor{}; // 0 to 255; in the file "RRGGBB"
    float mAmount = 1;  // 1 hides what is below; 0 leaves only the relief
    float mRelief = 0;  // height above the layers below
    float mFade = 0;    // transparency that it gives to the picture
    float mThin = 0;    // fraction of the remaining opacity that it removes

    float mColumns = 1, mRows = 1; // number of tiles, or of cells in the coarsest noise
    float mShift = 0;              // offset of every other row, in tiles
    float mVary = 0;               // variation between tiles
    int mDetail = 4;               // octaves of noise
    float mFrom = 0, mTo = 1;      // noise values where the layer begins and is opaque
    float mX = 0.5f, mY = 0.5f, mWidth = 1, mHeight = 1;
    float mEdge = 1, mGap = 0; // softness; gap between tiles, or line width of a hollow shape (0: filled)
    float mFray = 1;           // pixels over which noise and stones thin out towards their outline
    BFString mPoints, mText;
    int mSeed = 0;
    BFVector2 mPointUnit = {1, 1}; // size of a unit in mPoints, as a fraction of the picture
};
template <>
inline constexpr Vocabulary kVocabulary<PictureLayer::Shape> = {
    {"plain", "noise", "cracks", "tiles", "stones", "box", "spot", "right", "down", "polygon", "text"}};

struct HexColor : ByType {
    static void Parse(const BFString& text, BFVector3& color);
};

BFPixel MakePixel(const BFVector3& colour); // components up to 255

struct PaintedPicture {
    std::uint32_t width, height;
    std::vector<BFPixel> pixels;
    std::vector<float> relief{}; // height of each pixel, in pixels

    std::span<const std::uint8_t> GetBytes() const
    {
        return {reinterpret_cast<const std::uint8_t*>(pixels.data()), pixels.size() * sizeof(BFPixel)};
    }
};

PaintedPicture Paint(const std::vector<PictureLayer>& layers, std::uint32_t width, std::uint32_t height);

struct TextureUse {
    bool cutsOut = false;     // draws only pixels that are at least half opaque
    bool adds = false;        // additive blending
    float framePeriod = 0;    // seconds for all frames; 0: not animated
    float turn = 0;           // rotation in degrees a second
    std::uint32_t detail = 0; // the higher, the less it loses at low texture quality
};
std::string MakeTexture(const PaintedPicture& picture, bool blends, bool hasMipLevels,
                        const TextureUse& use = {}); // a .bfb file
