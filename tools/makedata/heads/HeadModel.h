#pragma once

#include "tools/makedata/heads/FacePainter.h"

#include <optional>

// The common head, from which each person's head is shaped.

struct HeadPush : DataRecord<HeadPush> { // displaces what lies in an ellipsoid, most at its centre
    static const Form<HeadPush> kForm;

    BFVector3 Get(const BFVector3& point) const;

    BFVector3 mAt, mSize, mBy;
    bool mIsPaired = false;
    bool mIsBelow = false; // moves only what is below the mouth's opening
};
using HeadPushes = std::vector<HeadPush>;
HeadPushes ReadPushes(const BFXMLTag& tag);
BFVector3 Push(const HeadPushes& pushes, const HeadCorner& corner); // returns the displacement

struct HeadMorph { // a morph target
    BFString name;
    float left, right; // how far the lids of each eye are closed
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
    const BFVector3& GetEye() const { return mEye; } // centre of the left eyeball
    const std::vector<HeadMorph>& GetMorphs() const { return mMorphs; }
    const HeadMorph& GetMorph(const BFString& name) const;
    // How far a morph moves a corner of the grid, or with side -1 the corner that mirrors it.
    BFVector3 GetWay(const HeadMorph& morph, std::size_t corner, float side) const;

private:
    Clay mClay;
    Face mFace;
    std::optional<HeadGrid> mGrid;
    HeadLight mLight;
    BFVector3 mEye;
    std::vector<HeadMorph> mMorphs;
    std::vector<BFVector3> mClosed; // the corners with closed eyes
};
