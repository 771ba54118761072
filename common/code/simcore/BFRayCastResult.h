#pragma once

#include "common/code/core/BFVector3.h"

#include <cstdint>

class BFSimEntity;
class BFSimRoom;
class BFSimLadder;

// What a ray has hit.
struct BFRayCastResult {
    BFVector3 mPoint;
    float mDistance = 0;
    std::uint32_t mMaterial = 0; // the whole surface word if the object has an owner
    std::uint32_t mPart = 0;     // given by the owner; without one, the filter word
    std::int16_t mSurface = 0;
    BFSimRoom* mRoom = nullptr;
    BFSimEntity* mOwner = nullptr;
    BFSimLadder* mLadder = nullptr;
    bool mHasSurface = false; // the hit was on triangles with surface words
    BFVector3 mNormal;

    void Reset() { *this = {}; }
};

struct BFRayBatchEntry : BFRayCastResult { // one of several rays from the same origin
    BFVector3 mEnd;
    float mLength = 0;
    bool mIsHit = false;
};

struct BFSphereCastResult : BFRayCastResult {
    float mFraction = 0; // fraction of the way travelled
    BFVector3 mCentre;   // centre of the sphere at the hit
};

struct BFFloorQueryResult {
    BFVector3 mNormal;
    float mHeight = 0;
    std::uint32_t mMaterial = 0;
    std::int16_t mSurface = 0;
    BFSimRoom* mRoom = nullptr;
};
