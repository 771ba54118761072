#pragma once

#include "common/code/core/records/DataRecord.h"

// Heads are modelled in clay, as assets/sample-src/heads.xml describes it: a signed distance field of
// ellipsoids and capsules that blend into each other or are cut out of the rest.

struct ClayPiece : DataRecord<ClayPiece> {
    static const Form<ClayPiece> kForm;

    float GetDistance(const BFVector3& point) const;

    BFVector3 mAt, mSize;       // centre and half axes of an ellipsoid
    BFVector3 mTo;              // a capsule goes from mAt to here
    float mThick = 0, mEnd = 0; // radius at the capsule's two ends; mThick 0: an ellipsoid
    float mSoft = 0.01f;        // blend distance in metres
    bool mIsCut = false;        // removes clay instead of adding it
    bool mIsPaired = false;     // also exists mirrored on the right
};

class Clay {
public:
    ClayPiece& Add() { return mPieces.emplace_back(); }
    float GetDistance(const BFVector3& point) const; // negative inside
    BFVector3 GetNormal(const BFVector3& point) const;
    // Where a ray from outside meets the surface, or "end" if it misses.
    BFVector3 FindSurface(const BFVector3& start, const BFVector3& end) const;
    // Ambient occlusion by what is within "reach" metres, from 0 to 1.
    float GetShade(const BFVector3& point, const BFVector3& normal, float reach) const;

private:
    std::vector<ClayPiece> mPieces;
};
