#pragma once

#include "tools/makedata/heads/FacePainter.h"

#include <optional>

// The head of everybody, before persons make it theirs.

struct HeadPush : DataRecord<HeadPush> { // of all that lies in a ball, most in its middle
    static const Form<HeadPush> kForm;

    BFVector3 Get(const BFVector3& point) const;

    BFVector3 mAt, mSize, mBy;
    bool mIsPaired = false;
    bool mIsBelow = false; // moves only what is below the mouth's opening
};
using HeadPushes = std::vector<HeadPush>;
HeadPushes ReadPushes(const BFXMLTag& tag);
BFVector3 Push(const HeadPushes& pushes, const HeadCorner& corner); // answers its way

struct HeadMorph { // a shape that faces can take on
    BFString name;
    float left, right; // how far the lids are closed
    HeadPushes pushes;
};

class HeadModel {
public:
    explicit HeadModel(const BFXMLTag& tag);
    HeadModel(const HeadModel&) = delete;
    HeadModel& operator=(const HeadModel&) = delete;

    const HeadGrid& GetGrid() const { return *mGrid; }
    const HeadLight& GetLight() const { return mLight; }
    const Face& GetFace() const { return mFace; }
    const BFVector3& GetEye() const { return mEye; } // the middle of the left ball
    const std::vector<HeadMorph>& GetMorphs() const { return mMorphs; }
    const HeadMorph& GetMorph(const BFString& name) const;
    // On which a morph moves a corner of the grid, or on side -1 the one that mirrors it.
    BFVector3 GetWay(const HeadMorph& morph, std::size_t corner, float side) const;

private:
    Clay mClay;
    Face mFace;
    std::optional<HeadGrid> mGrid;
    HeadLight mLight;
    BFVector3 mEye;
    std::vector<HeadMorph> mMorphs;
    std::vector<BFVector3> mClosed; // the corners while the eyes are closed
};
