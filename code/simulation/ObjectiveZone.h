#pragma once

#include "common/code/core/BFBox.h"

#include <cstdint>

// A place on the map that means something to the rules: where to bring somebody, or what to defend.
class ObjectiveZone {
public:
    enum Shape : std::uint32_t { kCircle, kSphere, kRectangle, kBox }; // the flat ones are as high as the map

    bool Contains(const BFVector3& point) const
    {
        switch (mShape) {
        case kCircle:
            return (point - mCentre).XY().LengthSquared() < mRadius * mRadius;
        case kSphere:
            return BFVector3::DistanceSquared(point, mCentre) < mRadius * mRadius;
        case kRectangle:
            return mBox.Contains2D(point);
        case kBox:
            return mBox.Contains(point);
        }
        return false;
    }

    Shape mShape = kCircle;
    BFVector3 mCentre;
    float mRadius = 0;
    BFBox mBox;
};
