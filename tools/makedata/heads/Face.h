#pragma once

#include "common/code/core/records/DataRecord.h"

// What a face looks like, as assets/sample-src/heads.xml describes it.

struct FaceBall : DataRecord<FaceBall> { // a region with a soft edge
    static const Form<FaceBall> kForm;

    float Get(const BFVector3& point) const; // mAmount in its middle, 0 outside

    BFVector3 mAt, mSize, mColour;
    float mAmount = 1;
    bool mIsPaired = false;
};

struct FaceLine : DataRecord<FaceLine> { // a wrinkle or scar, placed as seen from the front
    static const Form<FaceLine> kForm;

    float Get(const BFVector3& point) const;

    BFVector3 mAt, mTo;
    float mWide = 0.002f, mAmount = 0.3f, mBend = 0; // mBend raises its middle, in metres
    bool mIsPaired = true;
};

// Hair, a cap or a mask: covers the head above a line round it, or below the line if mIsBelow is set.
struct FaceCover : DataRecord<FaceCover> {
    static const Form<FaceCover> kForm;
    enum class Kind : std::uint32_t { Hair, Wool, Cloth };

    FaceCover() = default;
    float Get(const BFVector3& point, bool strays) const;

    Kind mKind = Kind::Hair;
    BFVector3 mColour;
    float mFront = 0.15f, mTemple = 0.13f, mEar = 0.05f, mNape = -0.01f; // heights of the line
    float mThick = 0.004f;
    float mSoft = 0.004f; // softness of the border
    float mRough = 0;     // unevenness of the border
    bool mIsBelow = false;
    BFArray<FaceBall> mHoles;
};

struct Face : DataRecord<Face> {
    static const Form<Face> kForm;

    // How much of a point a cover hides, from 0 to 1. "strays" makes the border uneven, for the painted
    // texture but not for the mesh.
    float GetCover(const FaceCover& cover, const BFVector3& point, bool strays) const;

    BFVector3 mSkin = {199, 155, 126}, mLips = {138, 88, 76}, mEyes = {84, 60, 40}, mHair = {51, 39, 30};
    float mBrow = 0.0035f;                    // thickness of the eyebrows; 0: none
    float mStubble = 0;                       // how visible the beard is
    float mMoustache = 0;                     // how visible the beard above the mouth is
    float mAge = 0.3f;                        // how deep the lines are
    float mFull = 1;                          // how large the lips are
    BFArray<FaceBall> mMarks, mBeards, mBare; // spots of colour, areas of beard, areas without hair
    BFArray<FaceLine> mLines;
    BFArray<FaceCover> mCovers;
};
