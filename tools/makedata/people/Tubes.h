#pragma once

#include "common/code/core/records/DataRecord.h"
#include "common/code/scene/view/BFRect.h"
#include "tools/makedata/people/Body.h"

#include <vector>

// People are made of tubes round their bones, as assets/sample-src/body.xml describes them.

struct TubeRing : DataRecord<TubeRing> {
    static const Form<TubeRing> kForm;

    BFString mBone;
    BFVector3 mAt; // middle of the ring, relative to the bone at rest
    float mDeep = 0.1f, mWide = 0.1f;
    float mSquare = -1;     // 1: a box; below 0: like the tube
    bool mIsNearby = false; // only in the nearest model
};

// A soft bump or dent: displaces what lies in an ellipsoid, most at its centre.
struct TubePush : DataRecord<TubePush> {
    static const Form<TubePush> kForm;

    BFString mBone;
    BFVector3 mAt, mSize, mBy;
};

// Creases round the tube. A place on a tube is given by the distance down it, in metres, and the fraction of
// the way round: 0.5 is in front, and 0.25 on the outer side of tubes that come in pairs.
struct TubeFolds : DataRecord<TubeFolds> {
    static const Form<TubeFolds> kForm;

    float GetHeight(float down, float round) const; // in metres

    float mFrom = 0, mTo = 1; // range along the tube
    float mRound = -1;        // where the creases are deepest; below 0: equally deep all round
    float mDeep = 0.005f;
    float mLength = 0.05f; // distance between creases
    float mSlant = 0;      // turns round the tube per metre
    float mBend = 1;       // how irregular the creases are
    int mSeed = 0;
};

// Anything sewn on, or a seam: a plate with round corners.
struct TubePatch : DataRecord<TubePatch> {
    static const Form<TubePatch> kForm;

    BFString mCloth;                // empty: that of the tube
    float mDown = 0, mRound = 0.5f; // middle of the patch
    float mHigh = 0.01f, mWide = 0.01f;
    float mTurn = 0; // in degrees
    float mCorner = 0.002f;
    float mThick = 0.0015f; // below 0: pressed in
    float mSoft = 0.0015f;  // softness of its edge
    float mFrame = 0;       // width of the rim, if it is hollow
    float mStitch = 0;      // distance of the stitching from the edge; 0: none
    bool mIsPaired = false; // exists on the other side, too
    int mCount = 1;
    float mStepDown = 0, mStepRound = 0; // offset between copies
};

struct Tube : DataRecord<Tube> {
    static const Form<Tube> kForm;

    BFString mCloth;
    std::int32_t mSides = 8;
    float mSquare = 0;      // 1: a box
    float mMelts = 0;       // width of the blend into other tubes of its cloth that melt, too
    float mFine = 0;        // distance between rings in the nearest model; 0: only those of the source
    bool mIsOpen = false;   // its ends have no caps
    bool mIsPaired = false; // also exists mirrored on the right
    bool mIsSmall = false;  // not seen from far away
    bool mIsNearby = false; // only in the nearest model
    bool mIsFar = false;    // only in the other models
    float mSharp = 1;       // scale of its part of the texture
    BFArray<TubeRing> mRings;
    BFArray<TubePush> mPushes;
    BFArray<TubeFolds> mFolds;
    BFArray<TubePatch> mPatches;
    BFRect mPicture = {0, 1, 0, 1}; // the tube's part of the texture, UV seam at the back; see PlacePictures
};

// A corner follows its bone; near a joint it also follows the bone beyond it.
struct SkinCorner {
    BFVector3 position, normal;
    std::array<int, 2> bones;
    float share;               // weight of the first bone
    float down = 0, girth = 0; // distance down its tube, and the tube's girth there
};
struct SkinFace {
    std::array<int, 3> corners; // counter-clockwise from outside
    std::array<BFVector2, 3> picture;
    BFString cloth;
    const Tube* tube = nullptr; // null: not from a tube
    bool isMirrored = false;    // shows the other side's picture
};
struct SkinMesh {
    std::vector<SkinCorner> corners;
    std::vector<SkinFace> faces;
};

constexpr int kDetailLevels = 4; // level 0 has the most detail
// Gives each tube its own part of the texture; a pair shares one.
void PlacePictures(std::vector<Tube>& tubes);
SkinMesh BuildTubes(const std::vector<Tube>& tubes, int level); // keeps pointers to the tubes
