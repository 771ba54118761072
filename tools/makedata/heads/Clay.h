#pragma once

#include "common/code/core/records/DataRecord.h"

// What heads are modelled of, as assets/sample-src/heads.xml describes it: balls and rolls that melt into
// each other, or are cut out of what is there already.

struct ClayPiece : DataRecord<ClayPiece> {
    static const Form<ClayPiece> kForm;

    float GetDistance(const BFVector3& point) const;

    BFVector3 mAt, mSize;       // of a ball: its half axes
    BFVector3 mTo;              // a roll goes there
    float mThick = 0, mEnd = 0; // its radius where it begins and ends; 0: it is a ball
    float mSoft = 0.01f;        // how far it melts
    bool mIsCut = false;        // takes clay away
    bool mIsPaired = false;     // what the source says is the left one
};

class Clay {
public:
    ClayPiece& Add() { return mPieces.emplace_back(); }
    float GetDistance(const BFVector3& point) const; // to the surface; below 0 inside
    BFVector3 GetNormal(const BFVector3& point) const;
    // Where a ray that comes from outside meets the surface; "end" when it doesn't before that.
    BFVector3 FindSurface(const BFVector3& start, const BFVector3& end) const;
    // How much of its surroundings stands in the way of light, from 0 to 1, as far as so many metres.
    float GetShade(const BFVector3& point, const BFVector3& normal, float reach) const;

private:
    std::vector<ClayPiece> mPieces;
};
