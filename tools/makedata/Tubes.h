#pragma once

#include "common/code/core/records/DataRecord.h"
#include "common/code/scene/view/BFRect.h"
#include "tools/makedata/Body.h"

#include <vector>

// People are made of tubes round their bones, as assets/sample-src/body.xml describes them.

struct TubeRing : DataRecord<TubeRing> {
    static const Form<TubeRing> kForm;

    BFString mBone;
    BFVector3 mAt; // of its middle, against the bone at rest
    float mDeep = 0.1f, mWide = 0.1f;
};

struct Tube : DataRecord<Tube> {
    static const Form<Tube> kForm;

    BFString mCloth;
    std::int32_t mSides = 8;
    float mSquare = 0;      // 1: a box
    bool mIsOpen = false;   // at the ends
    bool mIsPaired = false; // what the source says is the left one
    bool mIsSmall = false;  // not seen from far away
    BFVector3 mPaint;       // from where its picture is taken, against its own place
    BFArray<TubeRing> mRings;
    BFRect mPicture = {0, 1, 0, 1}; // its part of the texture, cut open behind; see PlacePictures
};

// A corner follows its bone; near a joint it follows the bone behind it, too.
struct SkinCorner {
    BFVector3 position, normal;
    std::array<int, 2> bones;
    float share; // of the first one
    BFVector3 paint{};
};
struct SkinFace {
    std::array<int, 3> corners; // counter-clockwise from outside
    std::array<BFVector2, 3> picture;
    BFString cloth;
};
struct SkinMesh {
    std::vector<SkinCorner> corners;
    std::vector<SkinFace> faces;
};

constexpr int kDetailLevels = 4; // from all to the least
// Finds each tube a part of the texture that is all its own. Those of a pair share one.
void PlacePictures(std::vector<Tube>& tubes);
SkinMesh BuildTubes(const std::vector<Tube>& tubes, int level);
