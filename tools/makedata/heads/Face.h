#pragma once

#include "common/code/core/records/DataRecord.h"

// What a face looks like, as assets/sample-src/heads.xml describes it.

struct FaceBall : DataRecord<FaceBall> { // a soft place on the head
    static const Form<FaceBall> kForm;

    float Get(const BFVector3& point) const; // 1 in its middle, 0 outside

    BFVector3 mAt, mSize, mColour;
    float mAmount = 1;
    bool mIsPaired = false;
};

struct FaceLine : DataRecord<FaceLine> { // a wrinkle or scar, as seen from in front
    static const Form<FaceLine> kForm;

    float Get(const BFVector3& point) const;

    BFVector3 mAt, mTo;
    float mWide = 0.002f, mAmount = 0.3f, mBend = 0; // upwards in its middle
    bool mIsPaired = true;
};

// Covers the head above a line round it, or below one.
struct FaceCover : DataRecord<FaceCover> {
    static const Form<FaceCover> kForm;
    enum class Kind : std::uint32_t { Hair, Wool, Cloth };

    FaceCover() = default;
    float Get(const BFVector3& point, bool strays) const;

    Kind mKind = Kind::Hair;
    BFVector3 mColour;
    float mFront = 0.15f, mTemple = 0.13f, mEar = 0.05f, mNape = -0.01f; // how high the line is there
    float mThick = 0.004f;
    float mSoft = 0.004f; // of its border
    float mRough = 0;     // how far the border strays
    bool mIsBelow = false;
    BFArray<FaceBall> mHoles;
};

struct Face : DataRecord<Face> {
    static const Form<Face> kForm;

    // How much of a place a cover hides, from 0 to 1. The border that is painted strays, that of its shape
    // doesn't.
    float GetCover(const FaceCover& cover, const BFVector3& point, bool strays) const;

    BFVector3 mSkin = {199, 155, 126}, mLips = {138, 88, 76}, mEyes = {84, 60, 40}, mHair = {51, 39, 30};
    float mBrow = 0.0035f;                    // how thick; 0: none
    float mStubble = 0;                       // how much of the beard is seen
    float mMoustache = 0;                     // and of that over the lips
    float mAge = 0.3f;                        // how deep the lines are
    float mFull = 1;                          // how large the lips are
    BFArray<FaceBall> mMarks, mBeards, mBare; // where beards grow, and where no hair does
    BFArray<FaceLine> mLines;
    BFArray<FaceCover> mCovers;
};
