#pragma once

#include "common/code/core/records/DataRecord.h"
#include "common/code/scene/view/BFRect.h"
#include "tools/makedata/people/Body.h"

#include <vector>

// People are made of tubes round their bones, as assets/sample-src/body.xml describes them.

struct TubeRing : DataRecord<TubeRing> {
    static const Form<TubeRing> kForm;

    BFString mBone;
    BFVector3 mAt; // of its middle, against the bone at rest
    float mDeep = 0.1f, mWide = 0.1f;
    float mSquare = -1;     // 1: a box; below 0: as the tube
    bool mIsNearby = false; // left out of all models but the nearest
};

// A soft bump or dent: takes along whatever lies in a ball, most of it in the middle.
struct TubePush : DataRecord<TubePush> {
    static const Form<TubePush> kForm;

    BFString mBone;
    BFVector3 mAt, mSize, mBy;
};

// Creases, which run round the tube. Places on a tube are how far down it they are, and which part of the way
// round: 0.5 is in front, and 0.25 on the outer side of what there is twice.
struct TubeFolds : DataRecord<TubeFolds> {
    static const Form<TubeFolds> kForm;

    float GetHeight(float down, float round) const; // in metres

    float mFrom = 0, mTo = 1; // down the tube
    float mRound = -1;        // where they are deepest; below 0: they are as deep everywhere
    float mDeep = 0.005f;
    float mLength = 0.05f; // from one to the next
    float mSlant = 0;      // how often they go round within a metre
    float mBend = 1;       // how crooked they are
    int mSeed = 0;
};

// Whatever is sewn on it, and seams: a plate with round corners.
struct TubePatch : DataRecord<TubePatch> {
    static const Form<TubePatch> kForm;

    BFString mCloth;                // none: that of the tube
    float mDown = 0, mRound = 0.5f; // its middle
    float mHigh = 0.01f, mWide = 0.01f;
    float mTurn = 0; // in degrees
    float mCorner = 0.002f;
    float mThick = 0.0015f; // below 0 it is pressed in
    float mSoft = 0.0015f;  // its edge
    float mFrame = 0;       // how wide its rim is, if it is hollow
    float mStitch = 0;      // how far a line of thread is inside its edge
    bool mIsPaired = false; // also on the other side
    int mCount = 1;
    float mStepDown = 0, mStepRound = 0; // from one to the next
};

struct Tube : DataRecord<Tube> {
    static const Form<Tube> kForm;

    BFString mCloth;
    std::int32_t mSides = 8;
    float mSquare = 0;      // 1: a box
    float mMelts = 0;       // how wide the smooth way is to others of its cloth that melt, too
    float mFine = 0;        // how far apart rings are nearby, where there are more than the source names
    bool mIsOpen = false;   // at the ends
    bool mIsPaired = false; // what the source says is the left one
    bool mIsSmall = false;  // not seen from far away
    bool mIsNearby = false; // only in the nearest model
    bool mIsFar = false;    // in all others
    float mSharp = 1;       // how large its part of the texture is
    BFArray<TubeRing> mRings;
    BFArray<TubePush> mPushes;
    BFArray<TubeFolds> mFolds;
    BFArray<TubePatch> mPatches;
    BFRect mPicture = {0, 1, 0, 1}; // its part of the texture, cut open behind; see PlacePictures
};

// A corner follows its bone; near a joint it follows the bone behind it, too.
struct SkinCorner {
    BFVector3 position, normal;
    std::array<int, 2> bones;
    float share;               // of the first one
    float down = 0, girth = 0; // on its tube: how far down, and how long the way round is there
};
struct SkinFace {
    std::array<int, 3> corners; // counter-clockwise from outside
    std::array<BFVector2, 3> picture;
    BFString cloth;
    const Tube* tube = nullptr; // that it is of, if any
    bool isMirrored = false;    // shows the other side's picture
};
struct SkinMesh {
    std::vector<SkinCorner> corners;
    std::vector<SkinFace> faces;
};

constexpr int kDetailLevels = 4; // from all to the least
// Finds each tube a part of the texture that is all its own. Those of a pair share one.
void PlacePictures(std::vector<Tube>& tubes);
SkinMesh BuildTubes(const std::vector<Tube>& tubes, int level); // the tubes have to stay where they are
