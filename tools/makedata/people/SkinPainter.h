#pragma once

#include "tools/makedata/people/SkinLayout.h"
#include "tools/makedata/pictures/Painter.h"

// Paints the textures of people. Each tube has its own part of the texture, so nothing is stretched and
// clothes don't colour what lies below them. Creases, seams and hollows are painted as light and shade.

struct SkinCloth : DataRecord<SkinCloth> {
    static const Form<SkinCloth> kForm;

    BFString mName;
    BFVector3 mColour = {-1, 0, 0}; // 0 to 255, "RRGGBB" in the file; below 0: that of the surface below
    BFVector3 mSpots = {-1, 0, 0}, mSpecks = {-1, 0, 0}; // patterns; below 0: none
    float mSpotSize = 0.12f;
    BFVector3 mChecks = {-1, 0, 0}; // stripes both ways; below 0: none
    float mCheckSize = 0.05f;
    float mFolds = 0.1f;  // variation of its brightness
    float mCreases = 0;   // height of small creases everywhere
    float mWeave = 0.05f; // how rough it looks
    float mWear = 0.1f;   // how much lighter its edges are
};

struct SkinSource : DataRecord<SkinSource> {
    static const Form<SkinSource> kForm;

    BFString mFile;
    std::uint32_t mSize = 512; // width and height in pixels
    bool mHasShadows = true;   // tubes shade each other
    float mDusty = 0;          // how much dust there is at the feet
    BFArray<SkinCloth> mCloths;
};

PaintedPicture PaintSkin(const SkinLayout& layout, const SkinSource& source);
PaintedPicture PaintSkin(const SkinMesh& mesh, const SkinSource& source); // if no other skin has this mesh
