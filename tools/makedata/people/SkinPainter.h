#pragma once

#include "tools/makedata/people/SkinLayout.h"
#include "tools/makedata/pictures/Painter.h"

// The textures of people. Each tube that they are made of has its part, so that nothing is stretched and
// nobody wears what lies over it. Creases, seams and hollows are painted as light and shade.

struct SkinCloth : DataRecord<SkinCloth> {
    static const Form<SkinCloth> kForm;

    BFString mName;
    BFVector3 mColour = {-1, 0, 0}; // 0 to 255; in the file "RRGGBB". Below 0: that of what it lies on
    BFVector3 mSpots = {-1, 0, 0}, mSpecks = {-1, 0, 0}; // of a pattern; below 0: none
    float mSpotSize = 0.12f;
    BFVector3 mChecks = {-1, 0, 0}; // stripes both ways; below 0: none
    float mCheckSize = 0.05f;
    float mFolds = 0.1f;  // how much lighter and darker it gets
    float mCreases = 0;   // how high small ones are, everywhere
    float mWeave = 0.05f; // how rough it looks
    float mWear = 0.1f;   // how much lighter its edges are
};

struct SkinSource : DataRecord<SkinSource> {
    static const Form<SkinSource> kForm;

    BFString mFile;
    std::uint32_t mSize = 512; // pixels, each way
    bool mHasShadows = true;   // of one thing on the other
    float mDusty = 0;          // how much of the ground's dust there is at the feet
    BFArray<SkinCloth> mCloths;
};

PaintedPicture PaintSkin(const SkinLayout& layout, const SkinSource& source);
PaintedPicture PaintSkin(const SkinMesh& mesh, const SkinSource& source); // for a single skin
