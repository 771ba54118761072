#pragma once

#include "common/code/core/BFPixel.h"
#include "common/code/core/BFVector2.h"
#include "common/code/core/records/DataRecord.h"

#include <vector>

// Pictures as assets/sample-src/pictures*.xml describe them.

// One brush stroke over the whole picture: its shape says where it covers what is there already. Places and
// lengths are parts of the picture's width or height, but edge, gap and relief count pixels.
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
    float mRelief = 0;  // how far it stands out
    float mFade = 0;    // makes the picture itself transparent by so much
    float mThin = 0;    // takes away so much of what is left of it

    float mColumns = 1, mRows = 1; // of tiles, or of the largest hills of noise
    float mShift = 0;              // of every other row, in tiles
    float mVary = 0;               // how unlike the tiles are
    int mDetail = 4;               // sizes of hills
    float mFrom = 0, mTo = 1;      // heights of the noise where the stroke begins and is whole
    float mX = 0.5f, mY = 0.5f, mWidth = 1, mHeight = 1;
    float mEdge = 1, mGap = 0; // softness; between tiles, or the line that is all there is of a box or spot
    float mFray = 1;           // from the outline inwards, noise and stones are thinner over so many pixels
    BFString mPoints, mText;
    int mSeed = 0;
    BFVector2 mPointUnit = {1, 1}; // what a point counts, as a part of the picture
};
template <>
inline constexpr Vocabulary kVocabulary<PictureLayer::Shape> = {
    {"plain", "noise", "cracks", "tiles", "stones", "box", "spot", "right", "down", "polygon", "text"}};

struct HexColor : ByType {
    static void Parse(const BFString& text, BFVector3& color);
};

BFPixel MakePixel(const BFVector3& colour); // of parts up to 255

struct PaintedPicture {
    std::uint32_t width, height;
    std::vector<BFPixel> pixels;
    std::vector<float> relief{}; // how far each pixel stands out, in pixels

    std::span<const std::uint8_t> GetBytes() const
    {
        return {reinterpret_cast<const std::uint8_t*>(pixels.data()), pixels.size() * sizeof(BFPixel)};
    }
};

PaintedPicture Paint(const std::vector<PictureLayer>& layers, std::uint32_t width, std::uint32_t height);

struct TextureUse {
    bool adds = false;        // is drawn as light
    float framePeriod = 0;    // in seconds, of all frames; 0: they don't follow each other
    float turn = 0;           // on what it covers, in degrees a second
    std::uint32_t detail = 0; // the more, the less it loses where textures are kept small
};
std::string MakeTexture(const PaintedPicture& picture, bool blends, bool hasMipLevels,
                        const TextureUse& use = {}); // a .bfb file
