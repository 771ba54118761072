#pragma once

#include "tools/makedata/Painter.h"
#include "tools/makedata/Tubes.h"

// The textures of people. Each tube that they are made of has its part, so that nothing is stretched and
// nobody wears what lies over it.

struct SkinCloth : DataRecord<SkinCloth> {
    static const Form<SkinCloth> kForm;

    BFString mName;
    BFVector3 mColour;             // 0 to 255; in the file "RRGGBB"
    BFVector3 mSpots = {-1, 0, 0}; // of a pattern; below 0: none
    float mFolds = 0.1f;           // how much lighter and darker it gets
};

// Eyes and the like: whatever lies in a ball.
struct SkinMark : DataRecord<SkinMark> {
    static const Form<SkinMark> kForm;

    BFVector3 mAt, mSize; // against the body at rest
    BFVector3 mColour;
};

struct SkinSource : DataRecord<SkinSource> {
    static const Form<SkinSource> kForm;

    BFString mFile;
    std::uint32_t mSize = 512; // pixels, each way
    BFArray<SkinCloth> mCloths;
    BFArray<SkinMark> mMarks;
};

PaintedPicture PaintSkin(const SkinMesh& mesh, const SkinSource& source);
